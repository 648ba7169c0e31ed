/*
 * Draws one order as a card in the technician's lists and offers what can be done without opening
 * it. Several hooks supply the parts: the order actions, the after-sale, the chat, the phone and
 * the navigation, each giving a handler or a flag. From these the card builds one row of buttons,
 * in which a missing handler or an unmet condition removes or disables a button. An after-sale
 * that comes first hides the next step. Tapping the card opens the detail page, which receives the
 * same onAccepted callback.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  workerAfterSaleStatus,
  workerUnreachableActionLabel,
} from '#features/after-sales/domain/worker-after-sale-format.ts';
import { afterSaleIsActive } from '#features/orders/domain/fulfilment-rules.ts';
import { workerOrderCustomerPhone } from '#features/orders/domain/order-contact.ts';
import { orderAmountLabel, workerOrderCardStatus } from '#features/orders/domain/order-status.ts';
import { type WorkerOrderStep, workerOrderNextStep } from '#features/orders/domain/worker-order-steps.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useDialler } from '#shared/presentation/phone-apps.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneOrderCard } from '#shared/ui/orders/corvane-order-card.tsx';
import { openWorkerOrderDetail } from '../../routes.ts';
import { orderCardAfterSale, orderCardVisit } from '../order-card-contents.ts';
import { buildOrderCardStatusTimer } from '../order-status-timers.tsx';
import { useOrderChat } from '../use-order-chat.ts';
import { useOpenWorkerAfterSale } from './use-open-worker-after-sale.ts';
import { useWorkerOrderActions, workerOrderStepLabels } from './use-worker-order-actions.ts';
import { useWorkerOrderNavigation } from './use-worker-order-navigation.ts';

interface WorkerOrderCardProps {
  order: FulfillmentOrderModel;
  /** Adds the state of the after-sale. */
  showsAfterSale: boolean;
  /**
   * Handed both to the order actions and to the detail page, so that accepting in either place can
   * reach the list.
   */
  onAccepted: () => void;
}

/** One order in the technician's lists, with the steps that can be taken at once. */
export function WorkerOrderCard({ order, showsAfterSale, onAccepted }: WorkerOrderCardProps) {
  const route = useRoute();
  const call = useDialler();
  const { customer, address, status, afterSaleStatus } = order;
  const { label, tone } = workerOrderCardStatus(order);
  const actions = useWorkerOrderActions(order, onAccepted);
  const afterSale = useOpenWorkerAfterSale(order);
  const chat = useOrderChat(customer?.id);
  // Clearing the handler for a cancelled order switches off both uses of the chat at once: the tap
  // on the customer and the 咨询 button.
  const openChat = status === 'CANCELLED' ? undefined : chat;
  const navigate = useWorkerOrderNavigation(order);
  // Looked up just while the technician is on the way, so in every other status the call button is
  // absent.
  const phone = status === 'EN_ROUTE' ? workerOrderCustomerPhone(order) : undefined;

  const hasAfterSale = afterSaleIsActive(afterSaleStatus);
  // Leaving the next step undefined also removes the buttons that depend on it, such as refusing
  // the order or reporting trouble before the start. Completing and ending the visit have flags of
  // their own on the order, so they can still appear.
  const nextStep = afterSale.comesFirst ? undefined : workerOrderNextStep(order);
  // The label doubles as the React key, so two buttons made here for the same card must not share
  // one. An undefined handler leaves the button visible but without a press action.
  const button = (label: string, onPressed: (() => void) | undefined, type?: 'outlined') => (
    <CorvaneButton key={label} size="small" type={type} label={label} onPressed={onPressed} />
  );
  /** Nothing else rests while the order is being changed. */
  const take = (step: WorkerOrderStep | 'reject') =>
    actions.isBusy && step !== 'service-incident' ? undefined : () => actions.run(step);
  // Goes through take, so these buttons lose their handler while actions.isBusy is set. The
  // exemption in take is for service-incident, which stays pressable during that time.
  const sideStep = (step: keyof typeof workerOrderStepLabels) =>
    button(workerOrderStepLabels[step], take(step), 'outlined');
  // The incident's label depends on the order and may equal 查看售后. The button list compares the two
  // and leaves out the after-sale button in that case, so the same words don't appear twice with
  // different targets.
  const stepLabel = (step: WorkerOrderStep) =>
    step === 'service-incident' ? workerUnreachableActionLabel(order) : workerOrderStepLabels[step];
  const afterSaleLabel = '查看售后';
  // Undefined for a cancelled order or a list that doesn't ask for it. The tap on the summary
  // needs the summary itself, an active after-sale and no opening already in progress.
  const summary =
    showsAfterSale && status !== 'CANCELLED' ? orderCardAfterSale(order, workerAfterSaleStatus) : undefined;
  // The name uses || and not ??, so a name of nothing but spaces is skipped after trimming: the
  // contact of the address is tried next, then the word 客户. The actions list may hold false or
  // undefined entries for buttons that don't apply. When the next step is accept, the refusal
  // comes just before it.
  return (
    <CorvaneOrderCard
      party={{
        name: customer?.displayName.trim() || address.contactName?.trim() || '客户',
        avatarUrl: customer?.avatarUrl,
        onTap: openChat,
      }}
      statusLabel={label}
      statusTone={tone}
      statusTrailing={buildOrderCardStatusTimer(order, { showPaymentCountdown: false })}
      {...orderCardVisit(order)}
      {...amountOf(order)}
      onTap={() => void openWorkerOrderDetail(route, order, onAccepted)}
      afterSaleSummary={summary}
      onAfterSaleTap={summary && hasAfterSale && !afterSale.isBusy ? afterSale.open : undefined}
      actions={[
        nextStep === 'start-service' && !order.requireServiceStartCode && sideStep('start-issues'),
        order.canCompleteWhilePaused && nextStep !== 'complete' && sideStep('complete'),
        order.canEndFulfillment && sideStep('end-fulfillment'),
        navigate && button('导航', navigate, 'outlined'),
        openChat && button('咨询', openChat, 'outlined'),
        phone && button('拨打电话', () => void call(phone), 'outlined'),
        // The record of an unreachable customer is named alike, and says more.
        hasAfterSale && !(nextStep && stepLabel(nextStep) === afterSaleLabel) && (
          <CorvaneButton
            key="afterSale"
            size="small"
            label={afterSaleLabel}
            loading={afterSale.isBusy}
            onPressed={afterSale.open}
          />
        ),
        nextStep === 'accept' && (
          <CorvaneButton
            key="reject"
            size="small"
            type="outlined"
            destructive
            label="拒绝"
            onPressed={take('reject')}
          />
        ),
        nextStep && button(stepLabel(nextStep), take(nextStep)),
      ]}
    />
  );
}

/**
 * Doubles as the list of income statuses that may replace the order's amount. A status missing
 * here has no label, and amountOf then shows what the order costs.
 */
const incomeLabels = lookupTable({
  ESTIMATED: '预计补偿',
  PENDING: '预计补偿',
  PROCESSING: '预计补偿',
  SUCCEEDED: '已结算',
});

/** What the customer pays, or what the technician gets for having come in vain. */
function amountOf({ status, cancelType = '', workerIncome, amount }: FulfillmentOrderModel) {
  // Being cancelled isn't enough: the cancel type must also be one of these two. Other cancelled
  // orders keep their normal amount.
  const isInVain =
    status === 'CANCELLED' && ['CUSTOMER_UNREACHABLE', 'SYSTEM_CANCELLED'].includes(cancelType);
  const amountLabel = incomeLabels[workerIncome?.status ?? ''];
  const amountCents = workerIncome?.totalCents ?? 0;
  // All three conditions are needed, and label and amount switch together. A cancelled
  // CUSTOMER_UNREACHABLE order with a SUCCEEDED income of 3000 cents shows 3000 as 已结算; with an
  // income of 0 or none, it shows amount.totalCents under the order's own label.
  return isInVain && amountLabel && amountCents > 0
    ? { amountLabel, amountCents }
    : { amountLabel: orderAmountLabel(status), amountCents: amount.totalCents };
}
