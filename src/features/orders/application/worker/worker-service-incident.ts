import type { DisputeResponsibility } from '#api/worker-orders-api.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';
import { workerOrderRepositoryProvider } from '../../domain/worker-order-repository.ts';
import { workerOrderRealtimeProvider } from '../order-realtime-controller.ts';

/** What is going on about a customer who couldn't be reached, if anything. */
export const workerServiceIncidentProvider = family((orderId: string) =>
  asyncProvider('workerServiceIncident', (ref) => {
    ref.listen(workerOrderRealtimeProvider, ({ reconnected, change }) => {
      if (reconnected || change?.orderId === orderId) ref.invalidateSelf();
    });
    return ref.watch(workerOrderRepositoryProvider).getServiceIncidentForOrder(orderId);
  }),
);

interface DisputeQuestion {
  readonly orderId: string;
  readonly responsibility: DisputeResponsibility;
}

/** What breaking off a visit would mean. A failure waits for the technician: it is asked for in a hurry. */
export const workerDisputePreviewProvider = family(({ orderId, responsibility }: DisputeQuestion) =>
  asyncProvider(
    'workerDisputePreview',
    (ref) => ref.watch(workerOrderRepositoryProvider).previewServiceDispute(orderId, responsibility),
    { retry: false },
  ),
);
