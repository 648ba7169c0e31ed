import { errorText } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { DroppedRun, LaneTaken, wordsElsewhere } from '#runtime/providers/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';

const showError = (error: unknown) => CorvaneToast.error(errorText(error));

export interface AttemptOptions {
  /**
   * What people read elsewhere of a failure that comes from no command, or in place of the command's own `tellsElsewhere`: the
   * same may be done on two pages.
   */
  readonly tellsElsewhere?: string;
  /** What a failure leads to beside its words, wherever people are by then: a form that is over closes, for example. */
  readonly onFailure?: (error: unknown) => void;
}

/**
 * Returns what carries something out and tells what became of it, wherever people are by then. So an action awaits its
 * commands and goes on as if they always succeeded. What it returns is told:
 *
 * - `{ success }`, that it is done, while the page is open. Whoever closes the page tells it there:
 *   `if (route.close()) CorvaneToast.success('已保存')`
 * - `{ notice }`, why nothing opens, only where something would have opened
 *
 * A failure shows on its page. Whoever has left, or is on another page above, such as a notification's, doesn't see any more
 * what it is about: if they would rely on what wasn't done, they read the command's `tellsElsewhere`.
 *
 * It resolves to whether the action went through.
 */
export function useAttempt(
  showFailure: (error: unknown) => void = showError,
  { tellsElsewhere, onFailure }: AttemptOptions = {},
) {
  const route = useRoute();
  return async (action: () => Promise<unknown>): Promise<boolean> => {
    try {
      const { success, notice } = Object(await action());
      if (success && route.isOpen()) CorvaneToast.success(success);
      if (notice && route.isCurrent()) CorvaneToast.show(notice);
      return true;
    } catch (error) {
      const isTaken = error instanceof LaneTaken;
      if (error instanceof DroppedRun && !isTaken) return false;
      const elsewhere = tellsElsewhere ?? wordsElsewhere(error);
      if (route.isOpen() && (route.isCurrent() || !elsewhere)) {
        if (isTaken) CorvaneToast.info('上一步操作还在处理，请稍候');
        else showFailure(error);
      } else if (elsewhere) {
        CorvaneToast.error(elsewhere);
      }
      if (!isTaken) onFailure?.(error);
      return false;
    }
  };
}
