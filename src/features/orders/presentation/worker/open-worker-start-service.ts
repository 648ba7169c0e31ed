/*
 * Takes one of two paths to start a service: opening the page and waiting for that call, or
 * calling the order's fulfillment notifier directly and confirming with a toast.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerFulfillmentProvider } from '../../application/worker/worker-fulfillment-controller.ts';
import { openWorkerStartServicePage } from '../../routes.ts';

/** Starts the service at once where that takes no code; otherwise, and for anything amiss on site, opens the page. */
export async function openWorkerStartService(
  { navigator, providers }: { navigator: Navigator; providers: Providers },
  order: FulfillmentOrderModel,
  { hasIssues }: { hasIssues: boolean },
): Promise<void> {
  if (order.requireServiceStartCode || hasIssues) {
    await openWorkerStartServicePage(navigator, order);
    return;
  }
  // Remembered before the request, as another screen may be on top when it ends.
  const screen = navigator.top;
  const started = await providers
    .notifier(workerFulfillmentProvider(order.id))
    .startService({ direct: true });
  // The toast needs both a successful start and the screen still open; otherwise nothing is shown
  // from here.
  if (started && screen.isOpen()) CorvaneToast.success('服务已开始');
}
