/*
 * Steps in which a technician handles orders, incidents, after-sales and coupon grants. The module
 * keeps the id of the order in hand: some steps create a new order at the stage they need, others
 * carry on with the one left by the step before, and the counts look at that same order. So the
 * steps have to run in their order and one world at a time. What the customer or the backend does
 * is played directly through the demo's actions.
 */
import { StateError } from '#core/errors/state-error.ts';
import { afterSales } from '#demo/areas/after-sales.ts';
import { coupons } from '#demo/areas/coupons.ts';
import { incidents } from '#demo/areas/incidents.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { World } from '#demo/testing/open-world.ts';
import { technicians } from '#demo/world/technicians.ts';
import {
  answerAfterSale,
  answerable,
  requestCancellationReview,
  withdrawCancellation,
} from '#features/after-sales/application/worker-after-sale-changes.ts';
import { workerAfterSaleDetailProvider } from '#features/after-sales/application/worker-after-sales.ts';
import {
  sentCouponGrantsProvider,
  withdrawCouponGrant,
} from '#features/coupon/application/sent-coupon-grants.ts';
import { submitDispute } from '#features/order-pages/application/worker-dispute.ts';
import { acceptOrder, rejectOrder } from '#features/orders/application/worker/worker-order-changes.ts';
import {
  endWaiting,
  startWaiting,
  submitEvidence,
} from '#features/orders/application/worker/worker-service-incident.ts';
import { confirmArrival, moveOrder, startService } from '#features/orders/application/worker/worker-visit.ts';
import { workerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { files } from '#platform/files/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { Step } from './step.ts';

const [customer, , technician] = people;

/** The order that a step is about. */
let orderId: string;
let afterSaleId: string;
/**
 * Cancelled grants before the last step's own withdrawal, so that its count leaves out those the
 * demo already had.
 */
let withdrawnBefore = 0;

/**
 * Taken from the parameter of create, so the stages here follow the demo's own list.
 */
type Stage = Parameters<ReturnType<typeof storiesOf>['create']>[0]['until'];
const storiesOf = ({ demo }: World) => demo.use(orderStories).actions;
/**
 * Replaces the order in hand as a side effect. The result has the shape of a command's input,
 * ready to be spread into a larger one.
 */
const order = (world: World, until: Stage) => {
  orderId = storiesOf(world).create({ service: 'head', until });
  return { orderId };
};
const orderNow = (app: Providers) => app.read(workerOrderRepositoryProvider).get(orderId);
/**
 * Gives 1 or 0 for the present status only: 'ACCEPTED' no longer counts once the order has moved
 * on.
 */
const statusIs = (status: string) => async (app: Providers) =>
  Number((await orderNow(app)).status === status);

/**
 * Reads the demo backend and not the app, so nothing the app has cached can hide a change. An
 * unknown order has an empty list.
 */
const afterSalesOf = ({ demo }: World) =>
  demo.use(orders).all.find(({ id }) => id === orderId)?.afterSales ?? [];
const afterSaleIs = (status: string) => (_: unknown, world: World) =>
  afterSalesOf(world).filter((afterSale) => afterSale.status === status).length;

const dispute = (world: World) => {
  order(world, 'arrive');
  afterSaleId = world.demo.use(afterSales).actions.dispute(orderId, 'CUSTOMER');
  return { orderId, afterSaleId };
};
/**
 * The incident begins in the backend, so the steps that end it or add evidence do not depend on
 * the command that starts one.
 */
const wait = (world: World) => {
  order(world, 'arrive');
  return { orderId, incidentId: world.demo.use(incidents).actions.begin(orderId) };
};
const withdrawnGrants = async (app: Providers) =>
  (await app.refresh(sentCouponGrantsProvider)).filter(({ status }) => status === 'CANCELLED').length;
/**
 * The file has to exist before a command gets its path. Writing it again under the same name is
 * fine.
 */
const photo = async () => {
  await files.write('door.jpg', 'a photo');
  return ['door.jpg'];
};

export const workerOrderSteps: readonly Step[] = [
  {
    command: acceptOrder,
    request: 'POST /worker/orders/*/accept',
    run: (app, world) => acceptOrder(app, order(world, 'pay')),
    times: statusIs('ACCEPTED'),
  },
  {
    command: rejectOrder,
    request: 'POST /worker/orders/*/reject',
    run: (app, world) => rejectOrder(app, { ...order(world, 'pay'), reason: '时间冲突' }),
    times: statusIs('CANCELLED'),
  },
  {
    command: moveOrder,
    request: 'POST /worker/orders/*/depart',
    run: (app, world) => moveOrder(app, { ...order(world, 'accept'), action: 'depart' }),
    times: statusIs('EN_ROUTE'),
  },
  {
    command: confirmArrival,
    request: 'POST /worker/orders/*/arrive',
    // Creates no order: it carries on with the one that has just departed. From there the same
    // order goes from EN_ROUTE to ARRIVED, IN_SERVICE and COMPLETED over the next steps.
    run: async (app) => confirmArrival(app, { orderId, filePaths: await photo(), remark: '' }),
    times: statusIs('ARRIVED'),
  },
  {
    command: startService,
    request: 'POST /worker/orders/*/start-service',
    run: async (app) =>
      startService(app, { orderId, start: { exceptionReason: '客户手机没电', filePaths: await photo() } }),
    times: statusIs('IN_SERVICE'),
  },
  {
    command: moveOrder,
    request: 'POST /worker/orders/*/complete',
    run: (app) => moveOrder(app, { orderId, action: 'complete' }),
    times: statusIs('COMPLETED'),
  },
  {
    command: startWaiting,
    request: 'POST /worker/orders/*/service-incidents/customer-unreachable',
    run: (app, world) => startWaiting(app, order(world, 'arrive')),
    times: afterSaleIs('PREPARING'),
  },
  {
    command: endWaiting,
    request: 'POST /worker/service-incidents/*/cancel',
    run: (app, world) => endWaiting(app, wait(world)),
    times: afterSaleIs('CLOSED'),
  },
  {
    command: submitEvidence,
    request: 'POST /worker/service-incidents/*/submit',
    async run(app, world) {
      // The order of these lines matters: the wait has to begin before the time passes, and the
      // evidence goes in after it.
      const about = wait(world);
      world.demo.control.passTime(3_600_000);
      // The page has looked at the wait meanwhile.
      await orderNow(app);
      await submitEvidence(app, { ...about, filePaths: await photo(), description: '无人接听' });
    },
    times: afterSaleIs('UNDER_REVIEW'),
  },
  {
    command: submitDispute,
    request: 'POST /worker/orders/*/service-disputes',
    run: (app, world) =>
      submitDispute(app, {
        ...order(world, 'arrive'),
        responsibility: 'CUSTOMER',
        reasonText: '客户临时取消',
      }),
    times: afterSaleIs('WAITING_CUSTOMER'),
    // Closes the newest after-sale of the order, the one this step opened. Another run creates a
    // new order, so it does not meet the closed one.
    undo: async (app, world) =>
      withdrawCancellation(app, { afterSaleId: afterSalesOf(world).at(-1)?.id ?? '' }),
  },
  {
    command: moveOrder,
    request: 'POST /worker/orders/*/end-fulfillment',
    // Uses the order that the dispute step left behind, at the stage 'arrive' and with its dispute
    // still open.
    run: (app) => moveOrder(app, { orderId, action: 'end-fulfillment' }),
    times: async (app) => Number((await orderNow(app)).fulfillmentEndedAt !== undefined),
  },
  {
    command: withdrawCancellation,
    request: 'POST /worker/after-sales/*/withdraw',
    // Still the same order: this withdraws the dispute opened two steps earlier. A new order in
    // between would leave nothing to withdraw and send an empty id.
    run: (app, world) => withdrawCancellation(app, { afterSaleId: afterSalesOf(world).at(-1)?.id ?? '' }),
    times: afterSaleIs('CLOSED'),
  },
  {
    command: requestCancellationReview,
    request: 'POST /worker/after-sales/*/cancellation-review',
    // A review follows a refusal, so the customer's refusal is played in the backend before the
    // technician asks for one.
    run(app, world) {
      const about = dispute(world);
      const [afterSale] = afterSalesOf(world);
      if (afterSale) world.demo.use(orders).moveAfterSale(afterSale, 'customerRefuses');
      return requestCancellationReview(app, about);
    },
    times: afterSaleIs('UNDER_REVIEW'),
  },
  {
    command: answerAfterSale,
    request: 'POST /worker/after-sales/*/response',
    // Each run makes a completed order of its own with one application for 5000 cents, which the
    // technician then rejects.
    async run(app, world) {
      order(world, 'complete');
      const application = { reasonCode: 'OTHER', reasonText: '', requestedRefundAmountCents: 5000 };
      const id = world.demo.use(afterSales).actions.apply(orderId, application);
      const detail = workerAfterSaleDetailProvider(id);
      // An empty listener keeps the detail in use while the answer is on its way, as an open page
      // would.
      const leave = app.listen(detail, () => {});
      const answer = { decision: 'REJECT', statement: '已服务完整时长', filePaths: [] } as const;
      // Each round waits for the detail again, so the answer refers to what the application looks
      // like now. Only a StateError leads to another round; a lost request or any other failure
      // goes on to the caller.
      const send = async (): Promise<unknown> => {
        const seen = answerable(await app.outcome(detail));
        return answerAfterSale(app, { afterSaleId: id, seen, answer }).catch((error) => {
          // News of the application has it loaded again, and nobody can answer it meanwhile.
          if (error instanceof StateError) return send();
          throw error;
        });
      };
      await send();
      leave();
    },
    // The order is new in each run, so its first after-sale is the one just answered. Two answers
    // would give 2.
    times: (_, world) => afterSalesOf(world)[0]?.answers.length ?? 0,
  },
  {
    command: withdrawCouponGrant,
    request: 'POST /customer/coupons/grants/*/cancel',
    async run(app, { demo }) {
      withdrawnBefore = await withdrawnGrants(app);
      // People and technicians are separate lists, joined here by phone number to get the worker
      // number that the offer needs.
      const { workerNo = '' } = technicians.find(({ phone }) => phone === technician.phone) ?? {};
      const grantId = demo.use(coupons).actions.offer(workerNo, accountIdOf(customer));
      await withdrawCouponGrant(app, grantId);
    },
    times: async (app) => (await withdrawnGrants(app)) - withdrawnBefore,
  },
];
