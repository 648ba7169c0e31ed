import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { waitAtMost } from '#runtime/async/wait-at-most.ts';
import {
  DroppedRun,
  type Form,
  OvertakenRun,
  type Providers,
  useProviders,
} from '#runtime/providers/index.ts';
import type { Draft } from './drafts.ts';

/** A phone that is slow to store something must not keep it from being sent. */
const longestStoringMs = 1_000;

/**
 * A form while somebody fills it in. Each change is kept on the device until what was sent has arrived, and shows wherever
 * else the form is open. `onArrived` closes it: another page has sent it, or an earlier try has arrived after all, as the
 * app has found out by itself.
 *
 * ```tsx
 * const refund = useDraft(draft, () => route.close());
 * <CorvaneTextarea value={refund.content.description} onChanged={(description) => refund.change({ description })} />
 * await refund.send(applyForRefund, { orderId, application });
 * ```
 */
export function useDraft<Content extends object>(draft: Draft<Content>, onArrived: () => void) {
  const providers = useProviders();
  // Once the draft has ended, it is blank. The page shows what it said until it has closed.
  const [content, setContent] = useState(draft.content);
  const shown = useRef({ id: draft.id, content });
  const isSending = useRef(false);
  const arrive = useEffectEvent(() => {
    // Whoever waits for the answer closes it with that.
    if (!isSending.current) onArrived();
  });
  useEffect(() => {
    const show = () => {
      const { id, content } = draft;
      shown.current = { id, content };
      setContent(content);
    };
    // It may have changed since the page was drawn.
    show();
    const stops = [draft.listen(show), draft.listenToArrivals(() => arrive())];
    return () => {
      for (const stop of stops) stop();
    };
  }, [draft]);

  /** A page that stays open after it was sent goes on from what it shows. */
  const goOn = () => {
    if (draft.id !== shown.current.id) draft.change(shown.current.content);
  };
  return {
    draft,
    content,
    change(part: Partial<Content> | ((content: Content) => Partial<Content>)) {
      goOn();
      draft.change(part);
    },
    /** Runs a command with what the form says. Once that has arrived, or an earlier version of it, the draft is over. */
    async send<Input, Result>(
      command: (providers: Providers, input: Input, form: Form) => Promise<Result>,
      input: NoInfer<Input>,
    ): Promise<Result> {
      goOn();
      const { id, version } = draft;
      const arrived = () => {
        if (draft.id === id) draft.arrive();
      };
      await waitAtMost(longestStoringMs, draft.store());
      if (draft.id !== id) throw new DroppedRun('It has arrived meanwhile');
      isSending.current = true;
      try {
        const result = await command(providers, input, { id, version });
        arrived();
        return result;
      } catch (error) {
        if (error instanceof OvertakenRun) arrived();
        throw error;
      } finally {
        isSending.current = false;
      }
    },
  };
}
