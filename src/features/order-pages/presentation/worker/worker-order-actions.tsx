/*
 * Chooses the buttons at the bottom of a technician's order page: a side button that is present in
 * every state, and a main button when there is something to do next. Both choices are worked out
 * on each render from the order, its after-sales and the shared actions object, then drawn in one
 * place. An after-sale that needs handling takes the main button away from the next step of the
 * visit. Steps run through actions, whereas after-sales and the way back go through the route.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { canRespond, type WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerUnreachableActionLabel } from '#features/after-sales/domain/worker-after-sale-format.ts';
import { pendingWorkerAfterSale } from '#features/after-sales/providers.ts';
import { openWorkerAfterSaleDetail } from '#features/after-sales/routes.ts';
import {
  afterSaleIsActive,
  workerOrderHasUnreachableProcessing,
} from '#features/orders/domain/fulfilment-rules.ts';
import { workerOrderNextStep } from '#features/orders/domain/worker-order-steps.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneBottomActionBar } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { type useWorkerOrderActions, workerOrderStepLabels } from './use-worker-order-actions.ts';
import styles from './worker-step-bar.module.css';

interface WorkerOrderActionsProps {
  order: FulfillmentOrderModel;
  afterSales: readonly WorkerAfterSaleModel[];
  actions: ReturnType<typeof useWorkerOrderActions>;
}

interface Choice {
  readonly label: string;
  readonly onPressed: () => void;
  /** While it runs, or while the order that it changes is being changed. */
  readonly isBusy?: boolean;
  readonly isWayBack?: boolean;
}

/** The one next step of an order, and beside it the way out. */
export function WorkerOrderActions({ order, afterSales, actions }: WorkerOrderActionsProps) {
  const route = useRoute();
  const nextStep = workerOrderNextStep(order);
  const afterSale = afterSaleToHandle(order, afterSales);
  // Builds the choice for a step that has a fixed label. All such choices share actions.isRunning,
  // so one running step holds back the buttons of the others too.
  const step = (step: keyof typeof workerOrderStepLabels): Choice => ({
    label: workerOrderStepLabels[step],
    onPressed: () => actions.run(step),
    isBusy: actions.isRunning,
  });

  // The first match wins, so the order of these tests is the priority. Completing a paused order
  // is skipped when it is already the next step, since the main button would normally carry it.
  // The last return makes sure that there is always a side button.
  const secondary = (): Choice => {
    if (order.canCompleteWhilePaused && nextStep !== 'complete') return step('complete');
    if (order.canEndFulfillment) return step('end-fulfillment');
    if (nextStep === 'start-service' && !order.requireServiceStartCode) return step('start-issues');
    if (order.status === 'PENDING_WORKER_ACCEPTANCE') {
      return { label: '拒绝订单', onPressed: () => actions.run('reject'), isBusy: actions.isRunning };
    }
    return { label: '返回', onPressed: () => route.close(), isWayBack: true };
  };
  // Gives undefined when there is neither an after-sale to handle nor a next step; the bar then
  // shows the side button alone.
  const primary = (): Choice | undefined => {
    if (afterSale) {
      return {
        label: canRespond(afterSale) ? '处理售后' : '查看售后',
        onPressed: () => void openWorkerAfterSaleDetail(route, afterSale.id, afterSale),
      };
    }
    // An incident needs its own branch: its label depends on the order, and its busy state is
    // isOpeningIncident instead of isRunning.
    if (nextStep !== 'service-incident') return nextStep && step(nextStep);
    return {
      label: workerUnreachableActionLabel(order),
      onPressed: () => actions.run(nextStep),
      isBusy: actions.isOpeningIncident,
    };
  };

  // The two choices show being busy differently. The side button loses its handler, while the main
  // one keeps its handler and is given the loading flag.
  const [side, main] = [secondary(), primary()];
  return (
    <CorvaneBottomActionBar>
      <div className={styles.steps}>
        <CorvaneButton
          type="outlined"
          size="large"
          label={side.label}
          isWayBack={side.isWayBack}
          onPressed={side.isBusy ? undefined : side.onPressed}
        />
        {main && (
          <CorvaneButton
            size="large"
            label={main.label}
            loading={main.isBusy}
            onPressed={main.onPressed}
            testId="workerOrderPrimaryAction"
          />
        )}
      </div>
    </CorvaneBottomActionBar>
  );
}

/** The after-sale that comes before the next step of the visit. */
function afterSaleToHandle(order: FulfillmentOrderModel, afterSales: readonly WorkerAfterSaleModel[]) {
  // A pending after-sale wins whatever the order's own status says. Otherwise the first entry,
  // taken to be the newest, is used if the order's after-sale is active, no unreachable-customer
  // processing is under way, and both statuses agree. If the order says REFUNDING and the first
  // entry has another status, nothing is returned and the next step keeps the main button.
  const pending = pendingWorkerAfterSale(afterSales, order.id);
  const isOpen = afterSaleIsActive(order.afterSaleStatus) && !workerOrderHasUnreachableProcessing(order);
  const [newest] = afterSales;
  return pending ?? (isOpen && newest?.status === order.afterSaleStatus ? newest : undefined);
}
