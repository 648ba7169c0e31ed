/*
 * Runs the steps a technician can take with an order, and reports whether one is under way. A step
 * goes through one action, which either hands it to a more specific flow (deciding, checking in,
 * starting, an incident) or asks for confirmation and sends it. Steps that share the location also
 * need the phone's permission, asked after the confirmation and before anything is sent. A flow
 * hands back a `success` or `notice` text to be told, or nothing when the technician backs out.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  type WorkerOrderStep,
  type WorkerOrderTransition,
  workerActionNeedsLiveLocation,
} from '#features/orders/domain/worker-order-steps.ts';
import {
  moveOrder,
  startService,
  workerOrderChanges,
  workerServiceIncidentProvider,
} from '#features/orders/providers.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import {
  openWorkerArrivalCheckIn,
  openWorkerCustomerUnreachable,
  openWorkerStartServicePage,
} from '../../routes.ts';
import { ensureWorkerDeparturePermission } from './ensure-worker-departure-permission.ts';
import { useWorkerOrderDecision } from './use-worker-order-decision.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';

/**
 * What a technician can do with an order, from its card and from its page alike. Orders that a step brings back reach
 * every screen by themselves. `isBusy` while anything runs for this order, on any screen.
 */
export function useWorkerOrderActions(order: FulfillmentOrderModel, onAccepted?: () => void) {
  const route = useRoute();
  const providers = useProviders();
  const decision = useWorkerOrderDecision(order.id, { onAccepted });
  // Taken from the shared changes and not from this hook's own actions, so a change begun on
  // another screen counts here too.
  const isChanging = useValue(workerOrderChanges({ orderId: order.id })) !== undefined;

  // The order is fixed: question, permission, then the request. Backing out of either of the first
  // two returns nothing, so no request goes out and no success is told.
  const move = async (step: WorkerOrderTransition) => {
    // Depends on the order's status as well as the step, so the same step can ask for the location
    // in one status and not in another.
    const isShared = workerActionNeedsLiveLocation(step, order.status);
    if (!(await confirmTransition(route, step, isShared))) return;
    if (isShared && !(await ensureWorkerDeparturePermission(route, providers))) return;
    await moveOrder(providers, { orderId: order.id, action: step });
    return { success: `${workerOrderStepLabels[step]}成功` };
  };

  /** The page asks for the customer's code, and helps with whatever is amiss on site. */
  const beginService = async ({ hasIssues }: { hasIssues: boolean }) => {
    // `start-issues` leads to the page even when no code is required; `start-service` starts
    // directly when `requireServiceStartCode` is false.
    if (order.requireServiceStartCode || hasIssues) return openWorkerStartServicePage(route, order);
    await startService(providers, { orderId: order.id, start: { direct: true } });
    return { success: '服务已开始' };
  };

  // An action of its own, so that `isOpeningIncident` can be told apart from the other steps.
  const openIncident = useAction(async () => {
    // Fetches the incident anew, as the page is chosen by its status. If there is none any more,
    // the technician is told to refresh the order.
    const incident = await providers.refresh(workerServiceIncidentProvider(order.id));
    if (!incident) return { notice: '处理记录已更新，请刷新订单' };
    return openWorkerCustomerUnreachable(route, order.id, incident);
  }, showWorkerOrderFailure);

  const action = useAction(async (step: WorkerOrderStep | 'reject') => {
    switch (step) {
      case 'accept':
      case 'reject':
        return decision.run(step);
      case 'arrive':
        return openWorkerArrivalCheckIn(route, order);
      case 'start-service':
      case 'start-issues':
        return beginService({ hasIssues: step === 'start-issues' });
      case 'service-incident':
        return openIncident.run();
      default:
        // What is left here are the four transitions that have an entry in `messages`; a new one
        // without a text there fails the type check.
        return move(step);
    }
  }, showWorkerOrderFailure);
  return {
    // Drops the promise, so it can serve as a plain press handler.
    run: (step: WorkerOrderStep | 'reject') => void action.run(step),
    isBusy: action.isBusy || isChanging,
    /** Also while a question of a step lies above. */
    isRunning: action.isRunning || isChanging,
    isOpeningIncident: openIncident.isRunning,
  };
}

export const workerOrderStepLabels = {
  accept: '接单',
  depart: '确认出发',
  arrive: '确认到达',
  'start-service': '开始服务',
  'start-issues': '现场异常',
  complete: '服务完成',
  'resume-fulfillment': '恢复履约',
  'end-fulfillment': '结束现场服务',
} as const;

const sharedWayMessage =
  '前往客户途中，我们会持续获取你的位置（包括 App 在后台时），用于向客户展示你的实时距离。开始服务或订单结束后自动停止。';

const messages: Readonly<Record<WorkerOrderTransition, string>> = {
  depart: sharedWayMessage,
  complete: '确认后订单将直接完成，用户仍可在售后期限内发起售后。',
  'resume-fulfillment': '确认继续为这位客户服务？系统将重新核对你的档期。',
  'end-fulfillment': '确认已结束现场服务？确认后将释放本单占用的档期，你仍可查看售后和退款进度。',
};

/**
 * The sharing of the location outranks the step's own text. `complete` without sharing asks
 * “服务完成？” with its entry in `messages`; `resume-fulfillment` with sharing gets `sharedTitle` and
 * `sharedWayMessage` instead.
 */
function confirmTransition(navigator: Navigator, step: WorkerOrderTransition, isShared: boolean) {
  const label = workerOrderStepLabels[step];
  const sharedTitle = step === 'depart' ? '出发后将持续共享位置' : '恢复履约后将持续共享位置';
  return showCorvaneConfirmDialog(
    navigator,
    step === 'depart' ? '确认' : label,
    isShared ? sharedTitle : `${label}？`,
    { message: isShared ? sharedWayMessage : messages[step] },
  );
}
