import { useBackGuard } from '#runtime/navigation/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';

/** Nobody goes back while something is on its way: if it failed, they would neither hear of it nor have it any more. */
export function useStayWhile(isBusy: boolean, text = '正在提交，请稍候') {
  useBackGuard(() => {
    if (isBusy) CorvaneToast.info(text);
    return !isBusy;
  });
}
