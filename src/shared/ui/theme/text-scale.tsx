import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';

let current = 1;
const listeners = new Set<() => void>();

/** Takes the text size that the person chose on their device; 1 is the normal one. */
export function applyTextScale(scale: number) {
  current = scale;
  document.documentElement.style.setProperty('--text-scale', String(scale));
  for (const listener of listeners) listener();
}

const Capped = createContext(false);

/** For the layouts that switch at a certain text size; all others follow by CSS. */
export function useTextScale() {
  const scale = useSyncExternalStore(subscribe, () => current);
  return useContext(Capped) ? Math.min(scale, 1) : scale;
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** What stands inside never grows beyond the normal text size. */
export function CappedTextScale({ children }: { children: ReactNode }) {
  return (
    <Capped value={true}>
      <div data-text-scale="capped" style={{ display: 'contents' }}>
        {children}
      </div>
    </Capped>
  );
}
