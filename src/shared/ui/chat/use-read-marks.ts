import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop } from '#runtime/navigation/index.ts';

/** Before another try. */
const pauseMs = 3000;

/**
 * Tells the backend what the person has seen of a chat: `markRead` gets the number of the newest message, and may
 * return that only an earlier one could be marked. Returns what takes the number of each that comes into view; they
 * count once the chat isn't covered and the app is in front.
 */
export function useReadMarks(markRead: (through: number) => Promise<unknown>) {
  const isTop = useIsTop();
  const isInFront = useSyncExternalStore(lifecycle.listen, () => lifecycle.state === 'resumed');
  const seen = useRef(0);
  const marked = useRef(0);

  /** Also during the pause after a failure: scrolling would ask again with every message. */
  const isBusy = useRef(false);
  const [failures, setFailures] = useState(0);

  const mark = useEffectEvent(async () => {
    const through = seen.current;
    if (!isTop || !isInFront || isBusy.current || through <= marked.current) return;
    isBusy.current = true;
    try {
      const known = await markRead(through);
      marked.current = typeof known === 'number' ? known : through;
    } catch {
      setFailures((count) => count + 1);
      return;
    }
    isBusy.current = false;
    // One mark covers all that came into view meanwhile.
    if (seen.current > through) void mark();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back has seen what shows
  useEffect(() => void mark(), [isTop, isInFront]);
  useEffect(() => {
    if (failures === 0) return;
    const again = setTimeout(() => {
      isBusy.current = false;
      void mark();
    }, pauseMs);
    return () => clearTimeout(again);
  }, [failures]);

  return (sequences: readonly number[]) => {
    seen.current = Math.max(seen.current, ...sequences);
    void mark();
  };
}
