/*
 * Refreshes an order's service incident first, then opens its page, or shows a toast if there is
 * none.
 */
import type { Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerServiceIncidentProvider } from '../../application/worker/worker-fulfillment-controller.ts';
import { openWorkerCustomerUnreachable } from '../../routes.ts';

/** Opens what is going on about a customer who couldn't be reached, as it stands now. */
export async function openWorkerCustomerUnreachableRecord(
  { navigator, providers }: { navigator: Navigator; providers: Providers },
  orderId: string,
): Promise<void> {
  // Taken before the wait, so it is the screen that the technician started from. If that has
  // closed meanwhile, neither page nor toast appears.
  const screen = navigator.top;
  const incident = await providers.refresh(workerServiceIncidentProvider(orderId));
  if (!screen.isOpen()) return;
  if (incident) await openWorkerCustomerUnreachable(navigator, orderId, incident);
  else CorvaneToast.show('处理记录已更新，请刷新订单');
}
