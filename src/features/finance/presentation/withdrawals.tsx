/*
 * Lists the technician's withdrawals, with their state at the end of the row. The items and the
 * loading state come from the shared withdrawals provider. Tapping a row opens the detail sheet
 * with the withdrawal as the list holds it, and the sheet asks for newer data itself.
 */
import { useState } from 'react';
import type { WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneListContent } from '#shared/ui/lists/corvane-list-content.tsx';
import { useProviderList } from '#shared/ui/lists/use-provider-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { workerWithdrawalsProvider } from '../application/worker-finance.ts';
import { openWithdrawal } from './withdrawal-sheet.tsx';
import { WithdrawalStatus } from './withdrawal-status.tsx';

/** What was paid out, or is on its way to the bank. */
export function Withdrawals() {
  // The row builder below is created once and so keeps the route of the first render.
  const route = useRoute();
  // The same function on every render keeps rows as they are.
  const [withdrawalRow] = useState(() => (withdrawal: WorkerWithdrawalModel) => (
    <CorvaneSurfaceCard>
      <CorvaneCell
        title={`提现 ${yuanText(withdrawal.requestedAmountCents)}`}
        subtitle={dateTimeText(withdrawal.requestedAt ?? withdrawal.createdAt)}
        trailing={<WithdrawalStatus status={withdrawal.status} />}
        onTap={() => void openWithdrawal(route, withdrawal)}
        minHeight={68}
        testId={`withdrawal-${withdrawal.id}`}
      />
    </CorvaneSurfaceCard>
  ));
  // The row height of 76 is the cell's least height of 68 and the gap of 8. The side padding
  // centres a column of at most 640px: at a width of 1000px it is 500 - 320 = 180px on both sides,
  // and on narrow screens it stays at 16px.
  return (
    <CorvaneListContent
      {...useProviderList(workerWithdrawalsProvider, '提现记录加载失败')}
      itemBuilder={withdrawalRow}
      gap={8}
      rowHeight={76}
      padding="12px max(16px, 50% - 320px) calc(24px + var(--safe-bottom))"
      empty={<CorvaneEmpty type="records" title="暂无提现记录" />}
    />
  );
}
