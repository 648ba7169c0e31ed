import { customerWorkerRepositoryProvider, workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import { afterSales } from '#demo/areas/after-sales.ts';
import { coupons } from '#demo/areas/coupons.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { World } from '#demo/testing/open-world.ts';
import { technicians } from '#demo/world/technicians.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import {
  changeRemarks,
  customerOrderRemarksProvider,
} from '#features/booking/application/customer-order-remarks.ts';
import { newClientRequestId, placeOrder } from '#features/booking/application/place-order.ts';
import { myCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { couponGrantClaim } from '#features/messages/application/coupon-grants.ts';
import {
  answerCancellation,
  applyForRefund,
  callInPlatform,
  cancelPaidOrder,
  cancelUnpaidOrder,
  publishReview,
  withdrawAfterSale,
} from '#features/orders/application/customer/customer-order-changes.ts';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { saveReviewFeedback } from '#features/reviews/application/worker-reviews.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { dateText } from '#shared/format/dates.ts';
import type { Step } from './step.ts';

const [customer, , technician] = people;
const workerNo = technicians.find(({ phone }) => phone === technician.phone)?.workerNo ?? '';

/** The order that a step is about. */
let orderId: string;
let afterSaleId: string;
let ordersBefore = 0;
let couponsBefore = 0;

type Stage = Parameters<ReturnType<typeof actionsOf>['create']>[0]['until'];
const actionsOf = ({ demo }: World) => demo.use(orderStories).actions;
const order = (world: World, until?: Stage) => {
  orderId = actionsOf(world).create({ service: 'head', until });
  return { orderId };
};
const orderNow = (app: Providers) => app.read(customerOrderRepositoryProvider).get(orderId);
const isCancelled = async (app: Providers) => Number((await orderNow(app)).status === 'CANCELLED');

/** After-sales of this order. */
const afterSalesOf = ({ demo }: World) =>
  demo.use(orders).all.find(({ id }) => id === orderId)?.afterSales ?? [];
const statusIs = (status: string) => (_: unknown, world: World) =>
  afterSalesOf(world).filter((afterSale) => afterSale.status === status).length;

const application = {
  reasonCode: 'SERVICE_DISSATISFIED',
  reasonText: '时间不足',
  requestedRefundAmountCents: 5000,
};
const apply = (world: World) => {
  order(world, 'complete');
  afterSaleId = world.demo.use(afterSales).actions.apply(orderId, application);
  return { orderId, afterSaleId };
};
const dispute = (world: World) => {
  order(world, 'arrive');
  afterSaleId = world.demo.use(afterSales).actions.dispute(orderId, 'CUSTOMER');
  return { orderId, afterSaleId };
};
const review = {
  rating: 5,
  techniqueRating: 5,
  serviceRating: 5,
  tagCodes: [],
  content: '很好',
  anonymous: true,
};

async function booking(app: Providers) {
  const workers = app.read(customerWorkerRepositoryProvider);
  const [address] = await app.outcome(customerAddressesProvider);
  const wish = { workerNo, addressId: address?.id ?? '', serviceItemId: 'head', quantity: 1 };
  const slot = await workers.findFirstAvailableSlot(wish);
  if (!slot) throw new Error('Nobody has time');
  const visit = { ...wish, date: dateText(slot.date), startTime: slot.startTime, travelMode: 'TAXI' };
  const { fareQuoteId } = await workers.estimateFare(visit);
  return { request: { ...visit, fareQuoteId, clientRequestId: newClientRequestId() }, key: 'a visit' };
}

export const customerOrderSteps: readonly Step[] = [
  {
    command: placeOrder,
    request: 'POST /customer/orders',
    async run(app, { demo }) {
      ordersBefore = demo.use(orders).all.length;
      const { id } = await placeOrder(app, await booking(app));
      orderId = id;
    },
    times: (_, { demo }) => demo.use(orders).all.length - ordersBefore,
    mayRepeat: true,
  },
  {
    command: cancelUnpaidOrder,
    request: 'POST /customer/orders/*/cancel',
    run: (app, world) => cancelUnpaidOrder(app, order(world)),
    times: isCancelled,
  },
  {
    command: cancelPaidOrder,
    request: 'POST /customer/orders/*/refund',
    run: (app, world) => cancelPaidOrder(app, order(world, 'accept')),
    times: isCancelled,
  },
  {
    command: applyForRefund,
    request: 'POST /customer/orders/*/after-sales',
    run: (app, world) => applyForRefund(app, { ...order(world, 'complete'), application }),
    times: statusIs('WAITING_WORKER'),
    undo: async (app, world) =>
      withdrawAfterSale(app, { orderId, afterSaleId: afterSalesOf(world).at(-1)?.id ?? '' }),
  },
  {
    command: applyForRefund,
    request: 'POST /customer/after-sales/*/resubmit',
    run(app, world) {
      const about = apply(world);
      world.demo.use(afterSales).actions.answer(orderId, 'REJECT');
      return applyForRefund(app, { ...about, revisedId: afterSaleId, application });
    },
    times: (_, world) => (afterSalesOf(world)[0]?.proposals.length ?? 0) - 1,
  },
  {
    command: withdrawAfterSale,
    request: 'POST /customer/after-sales/*/withdraw',
    run: (app, world) => withdrawAfterSale(app, apply(world)),
    times: statusIs('CLOSED'),
  },
  {
    command: callInPlatform,
    request: 'POST /customer/after-sales/*/platform-intervention',
    run(app, world) {
      const about = apply(world);
      world.demo.use(afterSales).actions.answer(orderId, 'REJECT');
      return callInPlatform(app, about);
    },
    times: statusIs('UNDER_REVIEW'),
  },
  {
    command: answerCancellation,
    request: 'POST /customer/after-sales/*/cancellation-response',
    run: (app, world) => answerCancellation(app, { ...dispute(world), decision: 'AGREE' }),
    times: isCancelled,
  },
  {
    command: answerCancellation,
    request: 'POST /customer/after-sales/*/cancellation-response',
    run: (app, world) => answerCancellation(app, { ...dispute(world), decision: 'REJECT' }),
    times: statusIs('CUSTOMER_REJECTED'),
  },
  {
    command: publishReview,
    request: 'POST /customer/orders/*/review',
    run: (app, world) => publishReview(app, { ...order(world, 'complete'), draft: review }),
    times: async (app) => Number((await orderNow(app)).reviewedAt !== undefined),
  },
  {
    command: saveReviewFeedback,
    request: 'PUT /customer/workers/*/reviews/*/feedback',
    run: async (app) =>
      saveReviewFeedback(app, { workerNo, reviewId: await firstReview(app), feedback: 'useful' }),
    times: async (app) => Number((await reviewsOf(app))[0]?.viewerFeedback === 'useful'),
    mayRepeat: true,
  },
  {
    command: changeRemarks,
    request: 'POST /customer/order-remarks',
    run: (app) => changeRemarks(app, { remark: '家里有狗', remove: false }),
    times: async (app) =>
      (await app.refresh(customerOrderRemarksProvider)).filter((remark) => remark === '家里有狗').length,
    mayRepeat: true,
  },
  {
    command: couponGrantClaim,
    request: 'POST /customer/coupons/grants/*/claim',
    async run(app, { demo }) {
      couponsBefore = (await app.refresh(myCustomerCouponsProvider)).length;
      await couponGrantClaim(app, demo.use(coupons).actions.offer(workerNo, accountIdOf(customer)));
    },
    times: async (app) => (await app.refresh(myCustomerCouponsProvider)).length - couponsBefore,
    mayRepeat: true,
  },
];

const reviewsOf = async (app: Providers) =>
  (
    await app
      .read(workerReviewsRepositoryProvider)
      .listCustomerWorker(workerNo, 'all', { page: 1, pageSize: 20 })
  ).items;
const firstReview = async (app: Providers) => (await reviewsOf(app))[0]?.id ?? '';
