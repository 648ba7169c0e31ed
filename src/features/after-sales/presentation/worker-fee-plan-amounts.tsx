/*
 * Shows what a technician receives for a wasted visit and, on request, what the customer pays for
 * it. `WorkerFeePlanAmounts` decides once whether the plan counts as calculated; that decides
 * whether the large total appears and how `CompensationParts` treats missing figures. Amounts are
 * in cents, and an absent one is kept apart from zero throughout.
 */
import type { ReactNode } from 'react';
import type { WorkerUnreachableFeePlanModel } from '#api/after-sale-amounts-models.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneCollapse } from '#shared/ui/surfaces/corvane-collapse.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { compensationLabel } from '../domain/unreachable-fee-presentation.ts';
import styles from './fee-amounts.module.css';
import { FeeRow } from './fee-row.tsx';

/**
 * `preview` outranks the other flags: it hides the customer's deduction and keeps the line about
 * approval even if `approved` is set. `extraDetails` sits inside the deduction section, so it
 * disappears with it, and `totalDeductionCents` is used there when `plan` is missing.
 */
interface WorkerFeePlanAmountsProps {
  plan: WorkerUnreachableFeePlanModel | undefined;
  /** The technician still waits for the customer: nothing has been applied for yet. */
  preview?: boolean;
  /** The platform has agreed. */
  approved?: boolean;
  /** Adds what the customer pays, closed at first. */
  showCustomerDeduction?: boolean;
  /** The whole of it, for want of a plan. */
  totalDeductionCents?: number;
  /** More rows of the same. */
  extraDetails?: ReactNode;
}

/** What a technician gets for having come in vain. */
export function WorkerFeePlanAmounts({
  plan,
  preview = false,
  approved = false,
  showCustomerDeduction = false,
  totalDeductionCents,
  extraDetails,
}: WorkerFeePlanAmountsProps) {
  // The check for a plan is also what lets TypeScript accept `plan.compensationCents` below;
  // assigning to `plan` anywhere in this function would undo that.
  const isCalculated = !preview && plan !== undefined && plan.compensationStatus !== 'ESTIMATED';
  return (
    <div className={styles.amounts}>
      <CorvaneText variant="secondary">{compensationLabel(plan)}</CorvaneText>
      {isCalculated && <Compensation cents={plan.compensationCents} />}
      <CompensationParts plan={plan} isCalculated={isCalculated} />
      {showCustomerDeduction && !preview && (
        <div className={styles.section}>
          <CorvaneCollapse title="客户扣费明细">
            <div className={styles.details}>
              {plan ? (
                <>
                  <FeeRow label="违约扣服务费" value={yuanText(plan.serviceDeductionCents)} />
                  <FeeRow label="违约扣出行费" value={yuanText(plan.fareDeductionCents)} />
                </>
              ) : (
                <FeeRow label="客户扣费合计" value={amountText(totalDeductionCents)} />
              )}
              {extraDetails}
            </div>
          </CorvaneCollapse>
        </div>
      )}
      {(preview || !approved) && <CorvaneText variant="secondary">审核通过后生效</CorvaneText>}
    </div>
  );
}

const unknownAmount = '待核算';
/**
 * Compares with `undefined` and not for truth, so that 0 cents is printed as an amount instead of
 * as still to be worked out.
 */
const amountText = (cents: number | undefined) => (cents === undefined ? unknownAmount : yuanText(cents));

/**
 * Even a calculated plan may lack its total, in which case the placeholder takes the place of the
 * price.
 */
const Compensation = ({ cents }: { cents: number | undefined }) =>
  cents === undefined ? (
    <CorvaneText variant="pageTitle">{unknownAmount}</CorvaneText>
  ) : (
    <CorvanePriceText amountCents={cents} size="display" testId="workerEmptyOrderCompensation" />
  );

function CompensationParts({
  plan,
  isCalculated,
}: {
  plan: WorkerUnreachableFeePlanModel | undefined;
  isCalculated: boolean;
}) {
  const { compensationServiceCents, compensationFareCents } = plan ?? {};
  // The two parts count as known together or not at all: if one is missing, both rows show the
  // placeholder, even though the other has a figure.
  const areKnown = compensationServiceCents !== undefined && compensationFareCents !== undefined;
  // Known parts are shown even for an estimate. Without them, a calculated plan gets rows with
  // placeholders, and anything else gets this single sentence.
  if (!areKnown && !isCalculated) return <CorvaneText variant="body">补偿金额暂不可用</CorvaneText>;
  return (
    <>
      <FeeRow label="空单费" value={areKnown ? yuanText(compensationServiceCents) : unknownAmount} />
      <FeeRow label="出行费" value={areKnown ? yuanText(compensationFareCents) : unknownAmount} />
    </>
  );
}
