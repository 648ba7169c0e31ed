import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { conversationsProvider } from '../../application/conversations-controller.ts';
import type { ChatEntry } from '../../domain/chat-entries.ts';

/**
 * Tells the backend what the person has seen. Returns what the list calls with the rows on the screen; they count once
 * the chat isn't covered and the app is in front.
 */
export function useReadMarks(conversationId: string) {
  const providers = useProviders();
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
      await providers.notifier(conversationsProvider).markRead(conversationId, through);
    } catch {
      // The next rows that show try again.
      if (marked.current === through) marked.current = before;
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back has seen what shows
  useEffect(() => void mark(), [isTop, isInFront]);

  return (entries: readonly ChatEntry[]) => {
    const sequences = entries.map((entry) => (entry.kind === 'message' ? entry.message.sequence : 0));
    seen.current = Math.max(seen.current, ...sequences);
    void mark();
  };
}
