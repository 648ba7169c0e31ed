import type {
  WorkerEstimatedSettlementModel,
  WorkerFinanceTransactionModel,
} from '#api/worker-finance-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { exactTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { DetailRow, FinanceSheet } from './finance-sheet.tsx';

/** Shows what one entry of the ledger is made of. */
export const openTransaction = (navigator: Navigator, transaction: WorkerFinanceTransactionModel) =>
  navigator.push(<TransactionSheet transaction={transaction} />, { kind: 'sheet', name: 'transaction' });

/** What the two parts of an order's money are called, by the type of the entry. */
const shareLabels = lookupTable<readonly [service: string, fare: string]>({
  ORDER_SETTLEMENT: ['服务分成', '出行费'],
  ORDER_REFUND_REVERSAL: ['服务收入冲回', '出行收入冲回'],
});

function TransactionSheet({ transaction }: { transaction: WorkerFinanceTransactionModel }) {
  const { type, signedAmountCents, amountCents } = transaction;
  const [service, fare] = shareLabels[type] ?? [];
  return (
    <FinanceSheet title={transaction.title}>
      <DetailRow
        label="流水金额"
        value={`${signedAmountCents > 0 ? '+' : '-'}${yuanText(amountCents)}`}
        isEmphasized
      />
      <DetailRow label="交易后余额" value={yuanText(transaction.balanceAfterCents)} />
      <DetailRow label="服务项目" value={transaction.serviceName} />
      {service && <DetailRow label={service} value={yuanText(transaction.serviceShareCents)} />}
      {fare && <DetailRow label={fare} value={yuanText(transaction.fareShareCents)} />}
      <DetailRow label="关联单号" value={transaction.relatedBusinessNo} />
      <DetailRow label="入账时间" value={exactTimeText(transaction.occurredAt)} />
    </FinanceSheet>
  );
}

/** Shows what an order will bring, and how that is reckoned. */
export const openEstimatedSettlement = (navigator: Navigator, settlement: WorkerEstimatedSettlementModel) =>
  navigator.push(<SettlementSheet settlement={settlement} />, { kind: 'sheet', name: 'settlement' });

const settlementStatuses = lookupTable({
  PENDING: '售后期内待结算',
  READY: '等待结算',
  PROCESSING: '结算处理中',
  FAILED: '结算待处理',
});

function SettlementSheet({ settlement }: { settlement: WorkerEstimatedSettlementModel }) {
  const { paymentFeeCents, status } = settlement;
  return (
    <FinanceSheet title="待结算详情">
      <DetailRow label="预计到手" value={yuanText(settlement.estimatedNetIncomeCents)} isEmphasized />
      <DetailRow label="预计服务收入" value={yuanText(settlement.estimatedServiceIncomeCents)} />
      <DetailRow label="预计出行收入" value={yuanText(settlement.estimatedFareIncomeCents)} />
      <DetailRow
        label="支付手续费"
        value={paymentFeeCents > 0 ? `-${yuanText(paymentFeeCents)}` : yuanText(0)}
      />
      <CorvaneInsetDivider />
      <DetailRow label="服务项目" value={settlement.serviceName} />
      <DetailRow label="订单号" value={settlement.orderNo} />
      <DetailRow label="结算状态" value={settlementStatuses[status] ?? '待结算'} />
      <DetailRow label="最早结算时间" value={exactTimeText(settlement.eligibleAt)} />
    </FinanceSheet>
  );
}
