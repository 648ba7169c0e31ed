import { useBackGuard } from '#runtime/navigation/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/** Says it to whoever goes back without saving: customers book by what was saved. */
export const useTellUnsaved = (text: string | undefined) =>
  useBackGuard(() => {
    if (text) CorvaneToast.info(text);
    return true;
  });
