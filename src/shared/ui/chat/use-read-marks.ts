import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';

/** Before another try. */
const pauseMs = 3000;

/**
 * Tells the backend what the person has seen of a chat: `markRead` gets the number of the newest message, and may
 * return that only an earlier one could be marked. Returns what takes the number of each that comes into view; they
 * count once the chat isn't covered and the app is in front.
 */
export function useReadMarks(markRead: (through: number) => Promise<unknown>) {
  const route = useRoute();
  const isTop = useIsTop();
  const isInFront = useSyncExternalStore(lifecycle.listen, () => lifecycle.state === 'resumed');
  const seen = useRef(0);
  const marked = useRef(0);
  const isBusy = useRef(false);

  const mark = useEffectEvent(async () => {
    const through = seen.current;
    if (!isTop || !isInFront || isBusy.current || through <= marked.current) return;
    isBusy.current = true;
    let hasFailed = false;
    try {
      const known = await markRead(through);
      marked.current = typeof known === 'number' ? known : through;
    } catch {
      hasFailed = true;
      // Scrolling would ask again with every message.
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
    }
    isBusy.current = false;
    // One mark covers all that came into view meanwhile.
    if (hasFailed ? route.isOpen() : seen.current > through) void mark();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back has seen what shows
  useEffect(() => void mark(), [isTop, isInFront]);

  return (sequences: readonly number[]) => {
    seen.current = Math.max(seen.current, ...sequences);
    void mark();
  };
}
