import { use, useRef, useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { IsTopContext, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { DroppedRun, LaneTaken } from '#runtime/providers/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';

const showError = (error: unknown) => CorvaneToast.error(errorText(error));

interface ActionOptions {
  /**
   * What people read of a failure who have left the page, or have gone on to another one, such as a notification's: they
   * would rely on what wasn't done. They don't see any more what it is about, so the words have to say it.
   */
  readonly tellsElsewhere?: string;
  /** What a failure leads to beside its words, wherever people are by then: a form that is over closes, for example. */
  readonly onFailure?: (error: unknown) => void;
}

/**
 * What a button does: one run at a time, and its failure is shown, unless the person has left the page meanwhile. So an
 * action awaits its commands and goes on as if they always succeeded. If it returns a word of success, that is shown
 * likewise; an action that closes its own page shows it before, by `CorvaneToast.success`. It may ask first: while its
 * question or its sheet lies over the page it is no work yet, so `isBusy` is false and the button stays as it is.
 *
 * ```tsx
 * const remove = useAction(async () => {
 *   await deletePhoto(providers, photo.id);
 *   return { success: '照片已删除' };
 * });
 * <CorvaneButton label="删除" loading={remove.isBusy} onPressed={remove.run} />
 * ```
 */
export function useAction<Parts extends readonly unknown[]>(
  action: (...parts: Parts) => Promise<unknown>,
  showFailure: (error: unknown) => void = showError,
  { tellsElsewhere, onFailure }: ActionOptions = {},
) {
  const isStillHere = useStillHere();
  const route = useRoute();
  const [isRunning, setRunning] = useState(false);
  // The button may not have been drawn as busy yet when a second tap comes.
  const hasBegun = useRef(false);

  /** Resolves to whether the action went through. */
  const run = async (...parts: Parts): Promise<boolean> => {
    if (hasBegun.current) return false;
    hasBegun.current = true;
    setRunning(true);
    try {
      const { success } = Object(await action(...parts));
      if (success && isStillHere()) CorvaneToast.success(success);
      return true;
    } catch (error) {
      const isTaken = error instanceof LaneTaken;
      if (error instanceof DroppedRun && !isTaken) return false;
      if (isStillHere() && (route.isTop() || !tellsElsewhere)) {
        if (isTaken) CorvaneToast.info('上一步操作还在处理，请稍候');
        else showFailure(error);
      } else if (tellsElsewhere) {
        CorvaneToast.error(tellsElsewhere);
      }
      if (!isTaken) onFailure?.(error);
      return false;
    } finally {
      hasBegun.current = false;
      setRunning(false);
    }
  };
  return {
    run,
    // Asked only while it runs: or each page that opens above would draw every button anew.
    isBusy: isRunning && use(IsTopContext),
    /** From the press on. */
    isRunning,
  };
}
