import { useRef, useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { useStillHere } from '#runtime/navigation/index.ts';
import { DroppedRun } from '#runtime/providers/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';

const showError = (error: unknown) => CorvaneToast.error(errorText(error));

interface ActionOptions {
  /** What those who have left the page meanwhile read, where they would rely on it: whether it was done may be unknown. */
  readonly failureElsewhere?: string;
}

/**
 * What a button does: one run at a time, and its failure is shown, unless the person has left the page meanwhile. So an
 * action awaits its commands and goes on as if they always succeeded.
 *
 * ```tsx
 * const save = useAction(async () => {
 *   await saveAddress(providers, draft);
 *   route.close(true);
 * });
 * <CorvaneButton label="保存" loading={save.isBusy} onPressed={save.run} />
 * ```
 */
export function useAction<Parts extends readonly unknown[]>(
  action: (...parts: Parts) => Promise<unknown>,
  showFailure: (error: unknown) => void = showError,
  { failureElsewhere }: ActionOptions = {},
) {
  const isStillHere = useStillHere();
  const [isBusy, setBusy] = useState(false);
  // The button may not have been drawn as busy yet when a second tap comes.
  const isRunning = useRef(false);

  /** Resolves to whether the action went through. */
  const run = async (...parts: Parts): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    try {
      await action(...parts);
      return true;
    } catch (error) {
      if (error instanceof DroppedRun) return false;
      if (isStillHere()) showFailure(error);
      else if (failureElsewhere) CorvaneToast.error(failureElsewhere);
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { run, isBusy };
}
