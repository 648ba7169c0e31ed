/*
 * Offers a button's action that looks up an order's after-sale and opens it, along with a flag for
 * whether it should come first. The flag combines the status on the order with the technician's
 * list of after-sales, so a change in either can turn it.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import {
  pendingWorkerAfterSale,
  workerAfterSalesProvider,
  workerOrderAfterSaleLookupProvider,
} from '#features/after-sales/providers.ts';
import { openWorkerAfterSaleDetail } from '#features/after-sales/routes.ts';
import {
  afterSaleIsActive,
  workerOrderAfterSaleActionAvailable,
} from '#features/orders/domain/fulfilment-rules.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';

/** The way from an order to its newest after-sale, and whether that comes before the next step of the visit. */
export function useOpenWorkerAfterSale(order: FulfillmentOrderModel) {
  const { id, status, afterSaleStatus } = order;
  const route = useRoute();
  const providers = useProviders();
  // A list without a value yet counts as nothing pending; the order's own status can still raise
  // the flag meanwhile.
  const isPending = useValue(
    workerAfterSalesProvider,
    ({ value }) => value !== undefined && pendingWorkerAfterSale(value.items, id) !== undefined,
  );
  const action = useAction(async () => {
    const afterSale = await providers.read(workerOrderAfterSaleLookupProvider).latestDetail(order);
    // Finding none isn't treated as a failure: the action returns a notice and no page opens.
    if (!afterSale) return { notice: '暂未找到该订单的售后记录，请刷新后重试' };
    // Not awaited, so the action, and with it `isBusy`, doesn't last as long as the opened page.
    void openWorkerAfterSaleDetail(route, afterSale.id, afterSale);
  }, showWorkerOrderFailure);
  const waitsForTechnician = isPending || workerOrderAfterSaleActionAvailable(afterSaleStatus);
  // `comesFirst` needs an active after-sale in any case. A cancelled order then qualifies even if
  // nothing waits for the technician, whereas an order in another status needs
  // `waitsForTechnician` as well.
  return {
    open: () => void action.run(),
    isBusy: action.isBusy,
    comesFirst: afterSaleIsActive(afterSaleStatus) && (waitsForTechnician || status === 'CANCELLED'),
  };
}
