import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import { Broadcast } from '#runtime/broadcast.ts';

const Capped = createContext(false);

/** For the layouts that switch at a certain text size; all others follow by CSS. */
export function useTextScale() {
  const scale = useSyncExternalStore(subscribe, textScale);
  return useContext(Capped) ? Math.min(scale, 1) : scale;
}

/** The host keeps the person's text size on the root element, where the styles read it too. */
const textScale = () => Number(document.documentElement.style.getPropertyValue('--text-scale') || 1);

const changes = new Broadcast();

/** One observer for all, since long lists hold many who ask. */
let observer: MutationObserver | undefined;

function subscribe(listener: () => void) {
  if (!observer) {
    observer = new MutationObserver(() => changes.emit());
    observer.observe(document.documentElement, { attributeFilter: ['style'] });
  }
  return changes.listen(listener);
}

/** What is inside never grows beyond the normal text size. */
export function CappedTextScale({ children }: { children: ReactNode }) {
  return (
    <Capped value={true}>
      <div data-text-scale="capped" style={{ display: 'contents' }}>
        {children}
      </div>
    </Capped>
  );
}
