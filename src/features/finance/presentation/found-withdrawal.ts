import type { WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { navigatorProvider } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { openWithdrawal } from './withdrawal-sheet.tsx';

/** Tells technicians of a withdrawal whose answer never came. They were asked to try again, and would have it twice. */
export async function tellOfFoundWithdrawal(
  providers: Providers,
  withdrawal: WorkerWithdrawalModel,
): Promise<void> {
  const navigator = providers.notifier(navigatorProvider);
  const wantsToSee = await showCorvaneConfirmDialog(navigator, '查看进度', '上次的提现已提交', {
    message: `${yuanText(withdrawal.requestedAmountCents)} 的提现申请已收到，请先查看进度，避免重复提现。`,
    cancelLabel: '知道了',
  });
  if (wantsToSee) void openWithdrawal(navigator, withdrawal);
}
