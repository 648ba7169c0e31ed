import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import {
  workerOrderCanShowFulfillmentAction,
  workerOrderHasUnreachableProcessing,
} from './fulfilment-rules.ts';

/** What a technician can do with an order: its next step, or what may come in between. */
export type WorkerOrderStep =
  | 'accept'
  | 'depart'
  | 'arrive'
  | 'start-service'
  | 'start-issues'
  | 'complete'
  | 'resume-fulfillment'
  | 'end-fulfillment'
  | 'service-incident';

/** Steps that take no page of their own: the technician is asked, then they are sent. */
export type WorkerOrderTransition = 'depart' | 'complete' | 'resume-fulfillment' | 'end-fulfillment';

const nextSteps = lookupTable<WorkerOrderStep>({
  PENDING_WORKER_ACCEPTANCE: 'accept',
  ACCEPTED: 'depart',
  EN_ROUTE: 'arrive',
  ARRIVED: 'start-service',
  IN_SERVICE: 'complete',
});

/** What the technician does next, if it is their turn. */
export function workerOrderNextStep(order: FulfillmentOrderModel): WorkerOrderStep | undefined {
  if (workerOrderHasUnreachableProcessing(order)) return 'service-incident';
  if (!workerOrderCanShowFulfillmentAction(order)) return undefined;
  return order.canResumeFulfillment ? 'resume-fulfillment' : nextSteps[order.status];
}

/** Whether the customer sees the technician's way from this step on. */
export const workerActionNeedsLiveLocation = (step: WorkerOrderTransition, status: string) =>
  step === 'depart' || (step === 'resume-fulfillment' && ['EN_ROUTE', 'ARRIVED'].includes(status));
