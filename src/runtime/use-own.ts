import { useEffect, useRef, useState } from 'react';

/** Makes an object that lives as long as the component, and disposes it afterwards. */
export function useOwn<T extends { dispose(): void }>(make: () => T): T {
  const [own] = useState(make);
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
      // React may take a component out and put it back at once, to see whether it minds.
      queueMicrotask(() => isMounted.current || own.dispose());
    };
  }, [own]);
  return own;
}
