/*
 * Shows what a technician earns with an order: a title, a status badge, the total and, where
 * known, its parts. The income status drives the wording through lookup tables with fallbacks, and
 * also decides whether the total may be shown as a figure. Amounts are displayed as they arrive,
 * in cents; nothing here adds the parts up to the total.
 */
import type { FulfillmentOrderWorkerIncomeModel } from '#api/fulfillment-order-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './worker-order-amounts.module.css';

interface IncomeStatus {
  readonly label: string;
  readonly tone: CorvaneStatusTone;
  readonly hint: string;
}

/**
 * PENDING and READY share label and tone and differ in the hint: the first still waits for the
 * after-sale period, the second for the settlement to be started. A status that isn't listed gets
 * otherStatus.
 */
const statuses = lookupTable<IncomeStatus>({
  ESTIMATED: { label: '预计', tone: 'accent', hint: '按当前订单分成计算，退款可能调整' },
  CALCULATING: { label: '核算中', tone: 'info', hint: '客户失联处理尚未完成，平台核算后更新' },
  PENDING: { label: '待结算', tone: 'info', hint: '售后申请期内暂不入账，金额会随退款结果自动更新' },
  READY: { label: '待结算', tone: 'info', hint: '金额已核定，等待发起结算' },
  PROCESSING: { label: '结算中', tone: 'info', hint: '结算正在处理，以最终到账结果为准' },
  SUCCEEDED: { label: '已到账', tone: 'success', hint: '该笔订单收入已完成结算' },
  FAILED: { label: '处理中', tone: 'warning', hint: '结算暂未完成，平台将继续处理' },
  CANCELLED: { label: '无需结算', tone: 'neutral', hint: '售后期结束后无剩余应分金额' },
});
const otherStatus: IncomeStatus = { label: '预计', tone: 'accent', hint: '金额以最终结算结果为准' };

/**
 * Names just the two final states. Every other status, PROCESSING and FAILED included, falls back
 * to 预计到手, so the figure isn't presented as final.
 */
const titles = lookupTable({ SUCCEEDED: '实际到手', CANCELLED: '最终到手' });

/** What a technician earns with an order, and when they get it. */
export function WorkerOrderIncomeCard({ income }: { income: FulfillmentOrderWorkerIncomeModel }) {
  const { status, totalCents } = income;
  const { label, tone, hint } = statuses[status] ?? otherStatus;
  // While CALCULATING, a total is held back even if one was sent. The test is for undefined, so a
  // total of 0 is known and shown as a price.
  const isKnown = status !== 'CALCULATING' && totalCents !== undefined;
  // The badge is left out for ESTIMATED, whose label 预计 the title 预计到手 already contains.
  return (
    <CorvaneSurfaceCard padding={16} testId="workerOrderIncomeCard">
      <div className={styles.header}>
        <CorvaneSectionTitle title={titles[status] ?? '预计到手'} />
        {status !== 'ESTIMATED' && <CorvaneStatusText text={label} tone={tone} />}
      </div>
      <div className={styles.panel}>
        {isKnown ? (
          <CorvanePriceText
            amountCents={totalCents}
            size="summary"
            trimTrailingZeros
            testId="workerOrderIncomeTotal"
          />
        ) : (
          <CorvaneText variant="pageTitle" testId="workerOrderIncomeCalculating">
            核算中
          </CorvaneText>
        )}
        <CorvaneText as="p" variant="secondary">
          {hint}
        </CorvaneText>
        {isKnown && <IncomeParts income={income} />}
      </div>
    </CorvaneSurfaceCard>
  );
}

/** What the income is made of, where that is known. */
function IncomeParts({ income }: { income: FulfillmentOrderWorkerIncomeModel }) {
  const { status, paymentFeeCents = 0, eligibleAt } = income;
  // The gross figure is preferred because the payment fee gets a row of its own. With 20000 gross,
  // 19800 net and a fee of 200, the rows read 20000 and -200; using the net figure beside that row
  // would count the fee twice. The net figure serves where no gross one was sent, and the fare
  // below follows the same rule.
  const serviceCents = income.grossServiceCents ?? income.serviceCents;
  const fareCents = income.grossFareCents ?? income.fareCents;
  // One missing part hides the whole breakdown, with the fee and the settlement time, since a
  // single row would look like the full sum. The total above it stays. An amount of 0 is a valid
  // part and doesn't hide anything.
  if (serviceCents === undefined || fareCents === undefined) return null;
  // Marks both rows as expected while the amounts can still change; in other statuses the labels
  // stand without the prefix.
  const expected = ['PENDING', 'ESTIMATED'].includes(status) ? '预计' : '';
  return (
    <>
      <CorvaneInsetDivider verticalPadding={8} />
      <IncomePart label={`${expected}服务收入`} amountCents={serviceCents} trimmed />
      <IncomePart label={`${expected}出行收入`} amountCents={fareCents} trimmed />
      {paymentFeeCents > 0 && <IncomePart label="支付手续费" amountCents={-paymentFeeCents} />}
      {status === 'PENDING' && eligibleAt && (
        <CorvaneText as="p" variant="secondary">
          预计 {monthDayTimeText(eligibleAt)} 后分账；售后处理中将顺延
        </CorvaneText>
      )}
    </>
  );
}

interface IncomePartProps {
  label: string;
  amountCents: number;
  /**
   * Left out for the payment fee, which therefore doesn't ask for trailing zeros to be trimmed as
   * the two income rows do.
   */
  trimmed?: boolean;
}

/**
 * Takes signed amounts: the fee arrives here already negated, so a deduction needs no special
 * case.
 */
const IncomePart = ({ label, amountCents, trimmed }: IncomePartProps) => (
  <div className={styles.part}>
    <CorvaneText variant="secondary">{label}</CorvaneText>
    <CorvanePriceText
      amountCents={amountCents}
      size="compact"
      color="onSurface"
      trimTrailingZeros={trimmed}
    />
  </div>
);
