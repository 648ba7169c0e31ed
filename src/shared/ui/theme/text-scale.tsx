import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';

const Capped = createContext(false);

/** For the layouts that switch at a certain text size; all others follow by CSS. */
export function useTextScale() {
  const scale = useSyncExternalStore(subscribe, textScale);
  return useContext(Capped) ? Math.min(scale, 1) : scale;
}

/** The host keeps the person's text size on the root element, where the styles read it too. */
const textScale = () => Number(document.documentElement.style.getPropertyValue('--text-scale') || 1);

function subscribe(listener: () => void) {
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributeFilter: ['style'] });
  return () => observer.disconnect();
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
