/** What other features draw with, and the hooks that go with it. */

export { CustomerWorkerLiveLocationMap } from './presentation/customer/customer-worker-live-location-map.tsx';
export { buildOrderCardStatusTimer } from './presentation/order-status-timers.tsx';
export {
  useWorkerOrderDecision,
  type WorkerOrderDecision,
} from './presentation/worker/use-worker-order-decision.ts';
