/*
 * Fills the amounts card of an order that is in an after-sale. With an after-sale at hand, it
 * shows either the refund or, for an unreachable customer, the technician's fee plan. Without one
 * it falls back to the service incident of the order, read from a provider, and to a placeholder
 * if that has no value either. Outcomes without a fee are caught before a plan is drawn on both
 * paths.
 */
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import {
  isUnreachableFeeCase,
  UnreachableFeePresentation,
} from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import { WorkerFeePlanAmounts } from '#features/after-sales/views.ts';
import { serviceIncidentIsApproved } from '#features/orders/domain/service-incident-status.ts';
import { workerServiceIncidentProvider } from '#features/orders/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';

interface WorkerOrderAfterSaleAmountsCardProps {
  orderId: string;
  /** The after-sale that the order's status speaks of. */
  afterSale: WorkerAfterSaleModel | undefined;
}

/** What an after-sale costs the customer or brings the technician. */
export const WorkerOrderAfterSaleAmountsCard = ({
  orderId,
  afterSale,
}: WorkerOrderAfterSaleAmountsCardProps) => (
  <CorvaneSurfaceCard padding={16} testId="workerOrderAfterSaleAmountsCard">
    {afterSale ? <AfterSaleAmounts afterSale={afterSale} /> : <IncidentAmounts orderId={orderId} />}
  </CorvaneSurfaceCard>
);

function AfterSaleAmounts({ afterSale }: { afterSale: WorkerAfterSaleModel }) {
  const { approvedRefundAmountCents, requestedRefundAmountCents, workerFeePlan } = afterSale;
  // The approved amount replaces the requested one as soon as it exists, and the caption changes
  // with it. With 5000 cents requested and none approved, the card shows 5000 as 申请退款金额; once 3000
  // are approved, it shows 3000 as 退款金额. An approved amount of 0 counts as decided and is shown.
  if (!isUnreachableFeeCase(afterSale)) {
    return (
      <>
        <Caption text={approvedRefundAmountCents === undefined ? '申请退款金额' : '退款金额'} />
        <CorvanePriceText
          amountCents={approvedRefundAmountCents ?? requestedRefundAmountCents}
          size="summary"
          trimTrailingZeros
        />
      </>
    );
  }
  const fee = UnreachableFeePresentation.worker(afterSale);
  // Both states come before the plan because there is no fee to break down in them. If both flags
  // were set, preparing would decide the words.
  if (fee.preparing || fee.endedWithoutFee) {
    return (
      <>
        <Caption text="空单补偿" />
        <CorvaneText variant="itemTitle">{fee.preparing ? '等待联系结果' : '本次未产生空单费'}</CorvaneText>
      </>
    );
  }
  return (
    <WorkerFeePlanAmounts
      plan={workerFeePlan}
      approved={fee.approved}
      totalDeductionCents={fee.totalFeeCents}
      showCustomerDeduction
    />
  );
}

/** The after-sale isn't there yet, or couldn't be loaded. */
function IncidentAmounts({ orderId }: { orderId: string }) {
  // The selector passes on the value alone, so loading and failing aren't told apart here: without
  // a value, the card says 待同步. As the hook sits in this component, the incident is read here just
  // while the after-sale is missing.
  const incident = useValue(workerServiceIncidentProvider(orderId), ({ value }) => value);
  if (!incident) {
    return (
      <>
        <Caption text="售后金额" />
        <CorvaneText variant="itemTitle">待同步</CorvaneText>
      </>
    );
  }
  // These endings are settled by the status alone, before workerFeePlan is read, so a plan left on
  // the incident isn't displayed.
  if (['CANCELLED', 'REJECTED'].includes(incident.status)) {
    return <CorvaneText variant="itemTitle">本次未产生空单费</CorvaneText>;
  }
  return (
    <WorkerFeePlanAmounts
      plan={incident.workerFeePlan}
      approved={serviceIncidentIsApproved(incident.status)}
      showCustomerDeduction
    />
  );
}

const Caption = ({ text }: { text: string }) => (
  <CorvaneText as="div" variant="secondary">
    {text}
  </CorvaneText>
);
