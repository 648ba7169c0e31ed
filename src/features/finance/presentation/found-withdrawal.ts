import type { WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { navigatorProvider } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';

/** Leads technicians to a withdrawal that they don't know of yet. */
export async function tellOfFoundWithdrawal(
  providers: Providers,
  withdrawal: WorkerWithdrawalModel,
): Promise<void> {
  const navigator = providers.notifier(navigatorProvider);
  const wantsToSee = await showCorvaneConfirmDialog(navigator, '查看进度', '上次的提现已提交', {
    message: `${yuanText(withdrawal.requestedAmountCents)} 的提现申请已收到，请先查看进度，避免重复提现。`,
    cancelLabel: '知道了',
  });
  if (!wantsToSee) return;
  // The start goes without it. It is there by now: only the page that has it asks what became of a withdrawal.
  const { openWithdrawal } = await import('./withdrawal-sheet.tsx');
  void openWithdrawal(navigator, withdrawal);
}
