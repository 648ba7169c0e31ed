/*
 * Shows a technician's balance with the withdraw button, the amount in transit, and four income
 * figures. Everything comes from the summary passed in; the card loads nothing and leaves the
 * withdrawal itself to its caller. The balance and the amount in transit may be unknown and then
 * show as two dashes, which keeps them apart from a real zero. The button follows the same
 * balance, so it can't be pressed while that is unknown.
 */
import { clsx } from 'clsx';
import type { WorkerFinanceSummaryModel } from '#api/worker-finance-models.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { leastWithdrawalCents } from '../domain/withdrawal-amount.ts';
import styles from './finance-summary-card.module.css';

interface FinanceSummaryCardProps {
  summary: WorkerFinanceSummaryModel;
  isWithdrawing: boolean;
  onWithdraw: () => void;
}

/**
 * In the order shown. The first entry is never displayed: it is the React key and the end of the
 * test id, as in workerFinanceMetricTotalIncome, so changing it breaks whoever looks the figure up
 * by that id.
 */
const metrics: readonly (readonly [
  name: string,
  label: string,
  (summary: WorkerFinanceSummaryModel) => number,
])[] = [
  ['TotalIncome', '总收入', ({ totalIncomeCents }) => totalIncomeCents],
  ['PendingSettlement', '待结算', ({ pendingSettlementCents }) => pendingSettlementCents],
  ['ServiceIncome', '订单收入', ({ serviceIncomeCents }) => serviceIncomeCents],
  ['FareIncome', '车费收入', ({ fareIncomeCents }) => fareIncomeCents],
];

/** What can be withdrawn now, and how it came together. */
export function FinanceSummaryCard({ summary, isWithdrawing, onWithdraw }: FinanceSummaryCardProps) {
  // The ref has to sit on the metrics row, because the hook measures that element. The least width
  // comes to 268, which is 300 less the card's padding of 16 on both sides; the text scale limit
  // comes to 1.25.
  const [metricsRow, isCompact] = useCompactLayout({ minWidth: 300 - 32, maxTextScale: 15 / 12 });
  const { withdrawableBalanceCents: balance, providerPendingBalanceCents: inTransit } = summary;
  // The check for undefined comes first, as an unknown balance can't be compared. A balance of
  // exactly the least amount is enough. When this is false the button gets no handler at all.
  const canWithdraw = balance !== undefined && balance >= leastWithdrawalCents && !isWithdrawing;
  return (
    <div className={styles.room}>
      <CorvaneSurfaceCard padding={16} radius={16} testId="workerFinanceSummary">
        <div className={styles.balance}>
          <div className={styles.texts}>
            <CorvaneText as="h2" variant="secondary">
              {balanceLabel(summary)}
            </CorvaneText>
            <FitWidth>
              {balance === undefined ? (
                <span className={styles.unknown} data-testid="workerFinanceAvailableBalance">
                  --
                </span>
              ) : (
                <CorvanePriceText
                  amountCents={balance}
                  size="summary"
                  color="onSurface"
                  testId="workerFinanceAvailableBalance"
                />
              )}
            </FitWidth>
          </div>
          <CorvaneButton
            type="tonal"
            size="small"
            label="提现"
            className={styles.withdraw}
            onPressed={canWithdraw ? onWithdraw : undefined}
            testId="workerFinanceWithdrawButton"
          />
        </div>
        <div className={styles.transit} data-testid="workerFinancePendingBalance">
          <CorvaneText variant="secondary">在途金额</CorvaneText>
          {inTransit === undefined ? (
            '--'
          ) : (
            <CorvanePriceText amountCents={inTransit} size="inline" color="onSurface" />
          )}
        </div>
        <div ref={metricsRow} className={clsx(styles.metrics, isCompact && styles.compact)}>
          {metrics.map(([name, label, amountOf]) => (
            <div key={name} className={styles.metric} data-testid={`workerFinanceMetric${name}`}>
              <CorvaneText variant="secondary">{label}</CorvaneText>
              <FitWidth>
                <CorvanePriceText amountCents={amountOf(summary)} size="body" color="onSurface" />
              </FitWidth>
            </div>
          ))}
        </div>
      </CorvaneSurfaceCard>
    </div>
  );
}

/**
 * A withdrawal under way wins over the state of the balance, so its label also stands above two
 * dashes when the balance is unknown.
 */
function balanceLabel({ hasActiveWithdrawal, withdrawableBalanceCents }: WorkerFinanceSummaryModel) {
  if (hasActiveWithdrawal) return '提现处理中';
  return withdrawableBalanceCents === undefined ? '可提现金额暂不可用' : '可提现金额';
}
