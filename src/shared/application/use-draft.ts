import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { waitAtMost } from '#runtime/async/wait-at-most.ts';
import { type Form, OvertakenRun, type Providers, useProviders } from '#runtime/providers/index.ts';
import { type Draft, draftsProvider } from './drafts.ts';

/** A phone that is slow to store something must not keep it from being sent. */
const longestStoringMs = 1_000;

/**
 * A form while somebody fills it in. Each change is kept on the device until what was sent has arrived. `onArrived` closes
 * the form: an earlier try has arrived after all, as the app has found out by itself.
 *
 * ```tsx
 * const refund = useDraft(draft, () => route.close());
 * <CorvaneTextarea value={refund.content.description} onChanged={(description) => refund.change({ description })} />
 * await refund.send(applyForRefund, { orderId, application });
 * ```
 */
export function useDraft<Content extends object>(opened: Draft<Content>, onArrived: () => void) {
  const providers = useProviders();
  const drafts = providers.read(draftsProvider);
  const [content, setContent] = useState(opened.content);
  // Several changes may come before the form is drawn again.
  const latest = useRef(opened);
  const isSending = useRef(false);
  const arrive = useEffectEvent((id: string) => {
    // Whoever waits for the answer closes it with that.
    if (id === opened.id && !isSending.current) onArrived();
  });
  useEffect(() => drafts?.listenToArrivals((id) => arrive(id)), [drafts]);

  return {
    content,
    change(part: Partial<Content> | ((content: Content) => Partial<Content>)) {
      const { version, content } = latest.current;
      const changed = { ...content, ...(typeof part === 'function' ? part(content) : part) };
      latest.current = { ...latest.current, version: version + 1, content: changed };
      setContent(changed);
      void drafts?.keep(latest.current);
    },
    /** Runs a command with what the form says. Once that has arrived, or an earlier version of it, the draft is over. */
    async send<Input, Result>(
      command: (providers: Providers, input: Input, form: Form) => Promise<Result>,
      input: NoInfer<Input>,
    ): Promise<Result> {
      const { id, version } = latest.current;
      isSending.current = true;
      try {
        await waitAtMost(longestStoringMs, drafts?.keep(latest.current));
        const result = await command(providers, input, { id, version });
        drafts?.arrive(id);
        return result;
      } catch (error) {
        if (error instanceof OvertakenRun) drafts?.end(id);
        throw error;
      } finally {
        isSending.current = false;
      }
    },
    /** Nobody needs it any more. */
    end: () => drafts?.end(opened.id),
  };
}
