import type { ReactNode } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { moneyText } from '../text/money-text.tsx';
import { CorvaneDialog } from './corvane-dialog.tsx';

interface ConfirmOptions {
  /** What happens if the person agrees: a text, or anything else to show between title and buttons. */
  message: ReactNode;
  cancelLabel?: string;
  /** For what can't be undone. */
  destructive?: boolean;
}

/**
 * Asks a yes-or-no question. Only the confirming button returns true.
 *
 *     if (await showCorvaneConfirmDialog(navigator, '退出', '退出登录？', { message: '…' })) signOut();
 */
export async function showCorvaneConfirmDialog(
  navigator: Navigator,
  confirmLabel: string,
  title: string,
  options: ConfirmOptions,
) {
  const confirmed = await navigator.push<boolean>(
    <ConfirmDialog {...options} confirmLabel={confirmLabel} title={title} />,
    { kind: 'dialog', name: 'confirm' },
  );
  return confirmed ?? false;
}

interface ConfirmDialogProps extends ConfirmOptions {
  confirmLabel: string;
  title: string;
}

function ConfirmDialog({
  confirmLabel,
  title,
  message,
  cancelLabel = '取消',
  destructive = false,
}: ConfirmDialogProps) {
  const route = useRoute<boolean>();
  return (
    <CorvaneDialog
      title={title}
      actions={
        <>
          <CorvaneButton
            type="outlined"
            size="large"
            label={cancelLabel}
            onPressed={() => route.close(false)}
            testId="confirmDialogCancel"
          />
          <CorvaneButton
            type={destructive ? 'tonal' : 'filled'}
            size="large"
            destructive={destructive}
            label={confirmLabel}
            onPressed={() => route.close(true)}
            testId="confirmDialogConfirm"
          />
        </>
      }
    >
      {moneyText(message)}
    </CorvaneDialog>
  );
}
