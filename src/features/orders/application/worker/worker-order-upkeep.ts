import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import type { Ref } from '#runtime/providers/index.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';
import { orderIsUnfinished } from '../../domain/order-list-tab.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrdersProvider, workerRegularOrderListProvider } from '../order-list-controller.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';
import { WorkerLiveLocationCoordinator } from './worker-live-location-coordinator.ts';
import { invalidateWorkerOrders, workerWorkbenchSummaryProvider } from './worker-order-lists.ts';

/**
 * For as long as the technician's shell shows: keeps orders and numbers up to date, and shows customers the way of the
 * technician who is coming to them.
 */
export function keepWorkerOrdersFresh(ref: Ref): ShellRefreshes<WorkerTab> {
  const live = new WorkerLiveLocationCoordinator(
    ref.read(workerOrderRepositoryProvider),
    ref.read(deviceLocationServiceProvider),
  );
  ref.onDispose(() => void live.dispose());
  ref.listen(workerOrdersProvider, ({ value }) => value && void live.sync(value.items), true);

  const renewSummary = () => ref.invalidate(workerWorkbenchSummaryProvider);
  ref.listen(workerOrderRealtimeProvider, renewSummary);
  const timer = setInterval(() => {
    const { value, loading } = ref.read(workerOrdersProvider);
    if (loading || !value?.items.some(orderIsUnfinished)) return;
    ref.invalidate(workerOrdersProvider);
    ref.invalidate(workerRegularOrderListProvider);
  }, 30_000);
  ref.onDispose(() => clearInterval(timer));
  return {
    resume() {
      // Every list then loads again.
      ref.notifier(workerOrderRealtimeProvider).resume();
      renewSummary();
    },
    tabs: { orders: () => invalidateWorkerOrders(ref), workbench: renewSummary },
  };
}
