import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { UnclearOutcome } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './worker-travel-management-page.module.css';

interface Failure {
  readonly message: string;
  /** Saves the same thing once more. */
  readonly retry?: () => Promise<unknown>;
}

/**
 * For a page on which every change is saved at once. What was refused shows as it was, with a notice that offers the same
 * change again. The page stays until the backend has answered.
 */
export function useInstantSaving() {
  const [failure, setFailure] = useState<Failure>();
  const saving = useAction(
    async (save: () => Promise<unknown>) => {
      setFailure(undefined);
      try {
        await save();
      } catch (error) {
        const reason = errorText(error, '保存失败，请稍后重试');
        const message = error instanceof UnclearOutcome ? reason : `未保存，已恢复原设置。${reason}`;
        setFailure({ message, retry: save });
        throw error;
      }
    },
    () => {},
  );
  useStayWhile(saving.isBusy, '正在保存，请稍候');
  const notice = failure && (
    <div className={styles.notice} role="status">
      <CorvaneText variant="secondary">{failure.message}</CorvaneText>
      {failure.retry && (
        <CorvaneButton
          type="text"
          size="small"
          label="重试"
          onPressed={() => failure.retry && void saving.run(failure.retry)}
        />
      )}
    </div>
  );
  return {
    isBusy: saving.isBusy,
    save: (save: () => Promise<unknown>) => void saving.run(save),
    /** It can't be saved like this. */
    refuse: (message: string) => setFailure({ message }),
    /** There is nothing to save: all is as the backend has it. */
    forgetFailure: () => setFailure(undefined),
    notice,
  };
}

export type InstantSaving = ReturnType<typeof useInstantSaving>;
