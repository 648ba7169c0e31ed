import { displayAddress, type FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { workerOrderDestination } from '#features/orders/domain/order-contact.ts';
import { useMapAppPicker } from '#shared/presentation/phone-apps.ts';

/** Shows the way to the customer, as long as the technician has it before them. */
export function useWorkerOrderNavigation(order: FulfillmentOrderModel): (() => void) | undefined {
  const showOnMap = useMapAppPicker();
  const point = workerOrderDestination(order);
  if (!point) return undefined;
  const name = displayAddress(order.address);
  return () => void showOnMap({ kind: 'directions', point, name });
}
