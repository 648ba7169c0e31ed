import { routeStackProvider } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { yuanText } from '#shared/format/money.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { findEarlierWithdrawal } from '../application/withdraw.ts';
import { openWithdrawal } from './withdrawal-sheet.tsx';

/**
 * Leads technicians to a withdrawal that they don't know of yet, wherever they are by then: it is found only once. Returns
 * whether there was one.
 */
export async function tellOfFoundWithdrawal(providers: Providers): Promise<boolean> {
  const found = await findEarlierWithdrawal(providers);
  if (!found) return false;
  const navigator = providers.notifier(routeStackProvider);
  const wantsToSee = await showCorvaneConfirmDialog(navigator, '查看进度', '上次的提现已提交', {
    message: `${yuanText(found.requestedAmountCents)} 的提现申请已收到，请先查看进度，避免重复提现。`,
    cancelLabel: '知道了',
  });
  if (wantsToSee) void openWithdrawal(navigator, found);
  return true;
}
