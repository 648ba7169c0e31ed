/*
 * Shows the details of one withdrawal and lets the technician ask for its latest state. The sheet
 * starts from the withdrawal it was opened with and replaces it as a whole with each answer. The
 * status then decides the rest: whether asking again is offered, and whether a missing amount is
 * still to come or is left out.
 */
import { useState } from 'react';
import type { WorkerWithdrawalModel } from '#api/worker-finance-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { exactTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { announce } from '#shared/ui/announcements/announce.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { queryWithdrawal } from '../application/worker-finance.ts';
import { DetailRow, FinanceSheet } from './finance-sheet.tsx';
import { WithdrawalStatus, withdrawalStatusText } from './withdrawal-status.tsx';

/** Follows a withdrawal on its way to the bank; resolves when the sheet has closed. */
export const openWithdrawal = (navigator: Navigator, withdrawal: WorkerWithdrawalModel) =>
  navigator.push(<WithdrawalSheet opened={withdrawal} />, { kind: 'sheet', name: 'withdrawal' });

/** Money that has arrived may still come back. */
const mayChange = ({ status }: WorkerWithdrawalModel) =>
  ['CREATED', 'PROCESSING', 'SUCCEEDED'].includes(status);

/** What isn't known of these by now will never come. */
const hasFailed = ({ status }: WorkerWithdrawalModel) => ['FAILED', 'RETURNED', 'CANCELLED'].includes(status);

function WithdrawalSheet({ opened }: { opened: WorkerWithdrawalModel }) {
  const providers = useProviders();
  // The prop is only the starting value: after that the sheet changes through its own query alone.
  const [withdrawal, setWithdrawal] = useState(opened);
  // If the query throws, neither of the later steps runs: the sheet keeps what it showed, and the
  // failure goes to the toast. The announcement is made even when the status is the same as
  // before, so that pressing the button is always answered.
  const query = useAction(async () => {
    const latest = await queryWithdrawal(providers, withdrawal.id);
    setWithdrawal(latest);
    announce(withdrawalStatusText(latest.status));
  }, failureToast());
  // Zero is a known amount and is shown as such; only undefined counts as missing. A missing fee
  // reads 待确认 while the withdrawal is PROCESSING, but for a FAILED one this returns undefined and
  // DetailRow drops the whole row.
  const textOf = (cents: number | undefined) => {
    if (cents !== undefined) return yuanText(cents);
    return hasFailed(withdrawal) ? undefined : '待确认';
  };
  return (
    <FinanceSheet title="提现详情" trailing={<WithdrawalStatus status={withdrawal.status} />}>
      <DetailRow label="申请金额" value={yuanText(withdrawal.requestedAmountCents)} />
      <DetailRow label="提现手续费" value={textOf(withdrawal.withdrawalFeeCents)} />
      <DetailRow label="实际到账" value={textOf(withdrawal.actualReceivedCents)} isEmphasized />
      <CorvaneInsetDivider />
      <DetailRow label="提现单号" value={withdrawal.withdrawalNo} />
      <DetailRow label="渠道订单号" value={withdrawal.providerOrderNo} />
      <DetailRow label="申请时间" value={exactTimeText(withdrawal.requestedAt ?? withdrawal.createdAt)} />
      <DetailRow label="失败原因" value={withdrawal.failureReason} />
      {mayChange(withdrawal) && (
        <CorvaneButton
          type="text"
          icon="refresh"
          label="查询最新结果"
          loading={query.isBusy}
          onPressed={() => void query.run()}
        />
      )}
    </FinanceSheet>
  );
}
