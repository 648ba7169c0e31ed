import { ServerClock } from '#api/client/server-clock.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { customerOrderCacheProvider, workerOrderCacheProvider } from '#features/orders/providers.ts';
import { type Binding, fill, fillWith, type Ref } from '#runtime/providers/index.ts';
import { clearDrafts, type DraftKind, draftsProvider } from '#shared/application/drafts.ts';
import {
  customerRefreshesProvider,
  unsentProvider,
  workerRefreshesProvider,
} from '#shared/application/feature-slots.ts';

const isText = (kind: DraftKind) => kind === 'chat' || kind === 'post';

const unsentDrafts = (name: string, isMeant: (kind: DraftKind) => boolean) =>
  fillWith(unsentProvider, (ref) => ({
    name,
    isThere: async () => ((await ref.read(draftsProvider)?.begun()) ?? []).some(isMeant),
  }));

/** The forms about an order that can't be opened any more. A list leaves out some of what an order says. */
function closedForms(order: FulfillmentOrderModel): readonly DraftKind[] {
  const { status, cancelType, reviewedAt, afterSaleApplyDeadlineAt: deadline } = order;
  const hasBegun = ['IN_SERVICE', 'COMPLETED', 'CANCELLED'].includes(status);
  const isCancelled = status === 'CANCELLED' && cancelType && cancelType !== 'CUSTOMER_UNREACHABLE';
  const isTooLate = deadline && deadline <= ServerClock.instance.now();
  return [
    ...(hasBegun || status === 'ARRIVED' ? (['arrival'] as const) : []),
    ...(hasBegun ? (['dispute', 'start'] as const) : []),
    ...(reviewedAt ? (['review'] as const) : []),
    ...(isCancelled || isTooLate ? (['refund'] as const) : []),
  ];
}

/** What was begun about an order ends with it. */
const endWithOrders = (orderCache: typeof workerOrderCacheProvider) => (ref: Ref) => {
  const stop = ref.watch(orderCache)?.changes.listen(({ order }) => {
    const closed = order ? closedForms(order) : [];
    if (order && closed.length > 0) void ref.read(draftsProvider)?.endAbout(order.id, closed);
  });
  if (stop) ref.onDispose(stop);
  return {};
};

/** What somebody has begun to fill in or to write goes with a sign-out, which names it before. */
export const draftBindings: readonly Binding[] = [
  unsentDrafts('没填完的表单', (kind) => !isText(kind)),
  unsentDrafts('没写完的草稿', isText),
  fillWith(customerRefreshesProvider, endWithOrders(customerOrderCacheProvider)),
  fillWith(workerRefreshesProvider, endWithOrders(workerOrderCacheProvider)),
  fill(signOutStepsProvider, { clearAccount: clearDrafts }),
];
