import { deviceLocationServiceProvider } from '#core/location/device-location-service.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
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
  const share = shareWay(ref);
  const renewSummary = () => ref.invalidate(workerWorkbenchSummaryProvider);
  const timer = setInterval(() => {
    // Whoever comes back loads everything anyway. Customers go on seeing a technician whose phone had lost its position.
    if (lifecycle.state === 'paused') return void share();
    for (const list of [workerOrdersProvider, workerRegularOrderListProvider]) {
      if (!ref.exists(list)) continue;
      const { value, loading } = ref.read(list);
      if (!loading && value?.items.some(orderIsUnfinished)) ref.invalidate(list);
    }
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

/** Follows the list of all orders. Returns how to begin again after the phone had lost its position. */
function shareWay(ref: Ref) {
  const live = new WorkerLiveLocationCoordinator(
    ref.read(workerOrderRepositoryProvider),
    ref.read(deviceLocationServiceProvider),
  );
  const share = () => live.sync(ref.read(workerOrdersProvider).value?.items ?? []);
  ref.listen(workerOrdersProvider, () => void share(), true);
  ref.onDispose(() => void live.dispose());
  return share;
}
