import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop } from '#runtime/navigation/index.ts';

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

  const mark = useEffectEvent(async () => {
    const through = seen.current;
    const before = marked.current;
    if (!isTop || !isInFront || through <= before) return;
    marked.current = through;
    try {
      const known = await markRead(through);
      if (typeof known === 'number') marked.current = known;
    } catch {
      // The next rows that show try again.
      if (marked.current === through) marked.current = before;
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back has seen what shows
  useEffect(() => void mark(), [isTop, isInFront]);

  return (sequences: readonly number[]) => {
    seen.current = Math.max(seen.current, ...sequences);
    void mark();
  };
}
