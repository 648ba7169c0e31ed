/*
 * Runs booking submissions against a demo backend, in a world entered anew for each test. openPage
 * joins a booking to a submission whose screen callbacks only note what was said and where the
 * page led. The tests tap, disturb requests, pass time or change the demo's data in between, then
 * compare those notes with the orders the demo holds. The last test sends 300 bookings through a
 * fetch that loses answers, and checks that each made one order with one successful payment.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomerOrderCheckoutModel, PaymentChoice } from '#api/customer-orders-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { checkout } from '#demo/areas/checkout.ts';
import { coupons } from '#demo/areas/coupons.ts';
import { orders } from '#demo/areas/orders.ts';
import { workerServiceAreas } from '#demo/areas/worker-service-areas.ts';
import type { Order, PaymentStep } from '#demo/orders/order.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { bookingSlotsByDateProvider } from '#features/workers/providers.ts';
import { randomNumbers } from '#runtime/async/testing/random-numbers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { LaneTaken } from '#runtime/providers/index.ts';
import { enterWorld } from '../testing/customer-in-world.ts';
import {
  type BookingController,
  type BookingRequest,
  type BookingState,
  createBooking,
} from './booking-controller.ts';
import { BookingSubmission } from './booking-submission.ts';
import { paymentSelection, payOrder } from './checkout.ts';
import { CustomerPaymentLaunchCoordinator } from './customer-payment-launch-coordinator.ts';

let world: Awaited<ReturnType<typeof enterWorld>>;
beforeEach(async () => {
  world = await enterWorld();
});
afterEach(async () => {
  // The test with 300 bookings replaces fetch and restores it only if it gets that far; this
  // covers a failure before that point.
  vi.unstubAllGlobals();
  await world.leave();
});

/**
 * Reads the demo's own store, so lost or delayed answers don't affect it. The array is new on each
 * call, but the orders in it are the demo's objects: some tests change them in place to alter what
 * the backend answers.
 */
const myOrders = () =>
  world.demo.use(orders).all.filter(({ customer }) => customer.id === accountIdOf(people[0]));

/** Leads through WeChat, where the customer does this. */
function payWithWechat(order: CustomerOrderCheckoutModel, step: PaymentStep | 'nothing' = 'succeed') {
  const appLifecycle = new Broadcast<'paused' | 'resumed'>();
  const coordinator = new CustomerPaymentLaunchCoordinator(
    {
      isWechatInstalled: async () => true,
      events: () => () => {},
      launchMiniProgram: async () => {
        appLifecycle.emit('paused');
        // Settled between pause and resume, as a payment in another app would be, so its result is
        // there before the app comes back. With 'nothing' the order stays unpaid.
        if (step !== 'nothing') world.demo.use(checkout).actions.settle(order.id, step);
        appLifecycle.emit('resumed');
        return { accepted: true };
      },
    },
    appLifecycle,
  );
  return coordinator.launchAndConfirm(order, world.orders.queryPayment);
}

/** A customer with an open booking page. */
async function openPage(request: BookingRequest, payment?: PaymentStep | 'nothing') {
  const { container } = world;
  const booking = createBooking(request);
  const close = container.listen(booking, () => {});
  const said: string[] = [];
  let end: 'success' | 'orders' | undefined;
  // Undefined stands for a customer who closes the choice without paying; submit then returns
  // before it orders anything.
  let choice: PaymentChoice | undefined = 'APP_WECHAT_MINI_PROGRAM';
  let isOpen = true;
  let hasGoneOn = false;

  const submission = new BookingSubmission(container, booking, {
    isOpen: () => isOpen,
    // Differs from isOpen only after goOn: messages are still said and the orders still open, but
    // success, phone binding and payment no longer appear.
    isCurrent: () => isOpen && !hasGoneOn,
    say: (message) => said.push(message),
    // True makes the submission say nothing more about the failure. Object() lets the lookup pass
    // even when the error is null or undefined.
    offerPhoneBinding: async (error) => Object(error).error?.code === 'VERIFIED_PHONE_REQUIRED',
    choosePayment: async () => choice,
    launchPayment: (order) => payWithWechat(order, payment),
    askFriend: async (orderId) => world.demo.use(checkout).actions.friendPays(orderId),
    showSuccess: () => {
      end = 'success';
    },
    openOrders: () => {
      end = 'orders';
    },
  });
  const state = () => container.read(booking);
  // Resolves with the first state that fits, be it the present one or a later one.
  const stateWhere = (isFit: (state: BookingState) => boolean) =>
    new Promise<BookingState>((resolve) => {
      const stop = container.listen(booking, check);
      function check(next: BookingState) {
        if (!isFit(next)) return;
        // Put off to a microtask, because check could be called from within listen, before stop
        // has its value.
        queueMicrotask(() => stop());
        resolve(next);
      }
      // The present state may fit already, and then no further change need come.
      check(state());
    });
  return {
    booking: container.notifier(booking),
    state,
    said,
    end: () => end,
    payBy: (next: typeof choice) => {
      choice = next;
    },
    settled: () => stateWhere(isSettled),
    /** Waits for a time and until nothing loads any more, and taps. */
    tap: async () =>
      submission.submit(await stateWhere((next) => isSettled(next) && next.draft.startTime !== '')),
    /** Another page opens above, such as a notification's. */
    goOn: () => {
      hasGoneOn = true;
    },
    close: () => {
      isOpen = false;
      close();
    },
  };
}

/**
 * Without an address nothing counts as settled. Workers or a fare that are undefined count as not
 * loading, and so does a load that has failed, so callers must still look for errors.
 */
const isSettled = ({ draft, isAddressBusy, workers, fare, coupons: offered }: BookingState) =>
  draft.address !== undefined &&
  ![isAddressBusy, workers?.loading, fare?.loading, offered.loading].some(Boolean);

async function firstRequest(): Promise<BookingRequest> {
  const service = world.services[0] as BookingRequest['service'];
  const address = (await world.addresses.list()).find(({ isDefault }) => isDefault);
  const { items } = await world.workers.listNearby({ addressId: address?.id, page: 1, sort: 'RECOMMENDED' });
  return { service, worker: items.find(({ services }) => services.some(({ id }) => id === service.id)) };
}

/** The first try and the one that follows by itself. */
function loseBothAnswers() {
  world.demo.control.disturb('POST /customer/orders', { lose: 'answer' });
  world.demo.control.disturb('POST /customer/orders', { lose: 'answer' });
}

test('a lost answer makes one order, paid once, also by a phone whose clock is ahead', async () => {
  // Takes the demo's clock back by 20 minutes, which leaves the phone's clock that much ahead.
  world.demo.control.passTime(-20 * 60_000);
  const page = await openPage(await firstRequest());
  const before = myOrders().length;
  world.demo.control.disturb('POST /customer/orders', { lose: 'answer' });
  await page.tap();
  expect([page.said, page.end()]).toEqual([[], 'success']);
  expect(myOrders()).toHaveLength(before + 1);
  const [first, second] = world.demo.control.requests('POST /customer/orders').map(({ body }) => body);
  // The repetition carries the same clientRequestId and the same booking, so it can be recognised
  // as one request.
  expect(second).toEqual(first);
  expect(first).toMatchObject({ clientRequestId: expect.stringMatching(/^ios_\d{16}_[0-9a-f]+$/) });
});

test.each([
  ['remark', (booking: BookingController) => booking.choose({ customerRemark: '请勿按门铃' })],
  // Whether the technician is free is asked anew, and that order has taken the time.
  ['quantity', (booking: BookingController) => booking.changeQuantity(2)],
])('a booking whose %s was changed after a lost answer isn’t sent again', async (_, change) => {
  const page = await openPage(await firstRequest());
  loseBothAnswers();
  await page.tap();
  change(page.booking);
  await page.tap();
  expect(page.said.at(-1)).toBe('预约信息已变更，请先在我的订单核对上次提交的预约');
  expect(page.end()).toBe('orders');
  // Both requests come from the first tap: the try and its automatic repetition. The changed draft
  // no longer matches the sent one, so the second tap ends before it sends anything.
  expect(world.demo.control.requests('POST /customer/orders')).toHaveLength(2);
});

test('an app that is killed while it orders doesn’t order the same again', async () => {
  const request = await firstRequest();
  const killed = await openPage(request);
  // Both pages must settle before either orders, or the second would find the time taken.
  await killed.settled();
  // The next start saw the time free, because the order was still on its way.
  const page = await openPage(request);
  await page.settled();
  const before = myOrders().length;
  loseBothAnswers();
  await killed.tap();
  // This page has its own submission, with another clientRequestId and no note of a sent booking.
  // What ties it to the earlier order must therefore come from placeOrder, which both pages reach
  // through the same container.
  await page.tap();
  expect(page.end()).toBe('success');
  expect(myOrders()).toHaveLength(before + 1);

  // Once an order has been answered, a new page makes a new one: two more than before in all.
  const another = await openPage(request);
  await another.tap();
  expect(another.end()).toBe('success');
  expect(myOrders()).toHaveLength(before + 2);
});

test('an order that costs another amount than was shown opens no payment', async () => {
  const page = await openPage(await firstRequest());
  loseBothAnswers();
  await page.tap();
  // 12,300 cents and no fare make ¥123, while the page still shows the old amount. The draft is
  // unchanged, so the second tap sends it again, and only the amount in the answer stops the
  // payment.
  Object.assign(myOrders().at(-1) ?? {}, { price: { serviceCents: 12_300, fareCents: 0 } });
  await page.tap();
  expect(page.said.at(-1)).toBe('订单应付金额为 ¥123，请在订单页确认后支付');
  expect(page.end()).toBe('orders');
});

test('whoever goes back while it orders doesn’t book twice', async () => {
  const request = await firstRequest();
  const left = await openPage(request);
  const page = await openPage(request);
  await Promise.all([left.settled(), page.settled()]);
  const before = myOrders().length;
  world.demo.control.disturb('POST /customer/orders', { delayMs: 500 });
  const ordering = left.tap();
  // The first page may be left only when its request is under way; the second tap must meet an
  // order that is still running.
  await vi.waitFor(() => expect(world.demo.control.requests('POST /customer/orders')).toHaveLength(1));
  left.close();
  // A dropped run is thrown on instead of being put into words, so the tap itself rejects.
  await expect(page.tap()).rejects.toThrow(LaneTaken);
  await ordering;
  expect(myOrders()).toHaveLength(before + 1);
});

const order = 'POST /customer/orders';
const confirmation = 'POST /customer/orders/*/payment/query';
// The delayed request decides how far things have come. While the confirmation is awaited, the
// payment is already settled; while the order is awaited, no payment has started. Whoever has left
// hears nothing, and whoever has gone on gets a message and their orders, but no success page. In
// the last row the friend isn't asked either, because handOver looks at isCurrent first.
test.each([
  ['left the booking', confirmation, 'APP_WECHAT_MINI_PROGRAM', []],
  ['gone on', confirmation, 'APP_WECHAT_MINI_PROGRAM', ['支付成功，订单已发送给技师']],
  ['gone on', order, 'APP_WECHAT_MINI_PROGRAM', ['尚未完成支付，可在订单页继续支付']],
  ['gone on', order, 'WECHAT_FRIEND_PAY', ['尚未完成支付，可在订单页继续支付']],
] as const)(
  'whoever has %s before %s is answered is led nowhere: %s',
  async (where, request, choice, said) => {
    const page = await openPage(await firstRequest());
    page.payBy(choice);
    world.demo.control.disturb(request, { delayMs: 200 });
    const paying = page.tap();
    // Makes sure the leaving falls between the request and its answer.
    await vi.waitFor(() => expect(world.demo.control.requests(request)).toHaveLength(1));
    if (where === 'gone on') page.goOn();
    else page.close();
    await paying;
    expect([page.said, page.end()]).toEqual([said, where === 'gone on' ? 'orders' : undefined]);
    expect(myOrders().at(-1)?.status).toBe(
      request === order ? 'PENDING_PAYMENT' : 'PENDING_WORKER_ACCEPTANCE',
    );
  },
);

test('whoever has gone on reads that they need a phone number, which nobody asks for above another page', async () => {
  const page = await openPage(await firstRequest());
  const refuse = { status: 403, code: 'VERIFIED_PHONE_REQUIRED', message: '请先绑定手机号' } as const;
  world.demo.control.disturb(order, { refuse });
  await page.tap();
  // The customer was led to bind a number, which replaces the message.
  expect(page.said).toEqual([]);
  world.demo.control.disturb(order, { refuse, delayMs: 200 });
  const booking = page.tap();
  await vi.waitFor(() => expect(world.demo.control.requests(order)).toHaveLength(2));
  // From here on isCurrent is false, so the binding isn't offered and the refusal's own text is
  // said instead.
  page.goOn();
  await booking;
  expect(page.said).toEqual(['请先绑定手机号']);
});

test('a booking whose lost order has been closed unpaid can be made again', async () => {
  const request = await firstRequest();
  const page = await openPage(request);
  await page.settled();
  // Takes the second day on offer, so that the time can still be booked after the hour that passes
  // below.
  await chooseFirstTime(page, 1);
  const { date, startTime } = page.state().draft;
  loseBothAnswers();
  await page.tap();
  page.close();
  // Long enough for the unpaid order to be closed, as the CANCELLED status below shows.
  world.demo.control.passTime(60 * 60_000);
  const next = await openPage(request);
  await next.settled();
  // Picks the same time again, so the new page sends the very same booking. It is first answered
  // with the cancelled order, and since this page has sent nothing itself, placeOrder is called
  // once more.
  next.booking.chooseTime({ date, startTime });
  await next.tap();
  expect([next.said, next.end()]).toEqual([[], 'success']);
  expect(myOrders().slice(-2)).toMatchObject([
    { status: 'CANCELLED' },
    { status: 'PENDING_WORKER_ACCEPTANCE' },
  ]);
});

test('a coupon refused at the last moment is taken out, and the customer agrees to the new amount', async () => {
  const page = await openPage({ ...(await firstRequest()), couponId: 'coupon-85' });
  // Waits for the coupon itself, not just its id in the draft: the tap hands over the state as
  // shown, and the discount must be part of it.
  await vi.waitFor(() => expect(page.state().coupon?.id).toBe('coupon-85'));
  // Withdrawn only in the backend. The page still holds the coupon, so its own check passes and
  // the refusal comes with the order.
  world.demo.use(coupons).actions.withdraw('coupon-85');
  await page.tap();
  expect(page.said).toEqual(['优惠券已不可用，请重新确认应付金额']);
  expect(page.state().coupon).toBeUndefined();
  await page.tap();
  expect(page.end()).toBe('success');
  expect(myOrders().at(-1)?.couponId).toBeUndefined();
});

test('an expired quote is renewed, and a technician taken meanwhile is told', async () => {
  const page = await openPage(await firstRequest());
  await vi.waitFor(() => expect(page.state().fare?.value).toBeDefined());
  world.demo.control.disturb('POST /customer/orders', {
    refuse: { status: 409, code: 'FARE_QUOTE_EXPIRED', message: '出行费报价已过期，请重新确认' },
  });
  await page.tap();
  expect(page.said).toEqual(['出行费报价已更新，请确认费用后再次点击支付']);
  // The page doesn't know of this yet, so the second tap gets as far as the order and is refused.
  // That refusal loads the technicians anew, and the third tap is stopped by the validation, hence
  // the other message.
  world.demo.use(workerServiceAreas).actions.rest(page.state().draft.worker?.workerNo ?? '');
  await page.tap();
  expect(page.said.at(-1)).toBe('该技师的这个时间刚刚被约走，请重新选择时间');
  await page.tap();
  expect(page.said.at(-1)).toBe('该服务技师当前时段不可预约，请重新选择');
  expect(page.end()).toBeUndefined();
});

test('an address that was removed on another phone gives way to another one', async () => {
  const page = await openPage(await firstRequest());
  await page.settled();
  const removed = page.state().draft.address?.id as string;
  await world.addresses.remove(removed);
  await page.tap();
  // The refused order invalidates the addresses, but submit doesn't wait for them to load, so the
  // test has to.
  await vi.waitFor(() => expect(page.state().draft.address?.id).not.toBe(removed));
});

test('a friend pays an order that is there already, and nobody is asked to pay it again', async () => {
  const page = await openPage(await firstRequest());
  page.payBy(undefined);
  await page.tap();
  expect(world.demo.control.requests('POST /customer/orders')).toHaveLength(0);
  page.payBy('WECHAT_FRIEND_PAY');
  await page.tap();
  expect(page.end()).toBe('orders');
  const [order] = myOrders().slice(-1) as [Order];
  expect(order.status).toBe('PENDING_WORKER_ACCEPTANCE');
  // Draft, amount and choice are unchanged, so the same booking is sent again without a new
  // question. Its answer counts as paid, which leads to success before the friend could be asked.
  await page.tap();
  expect(page.end()).toBe('success');
  // The payment may be known before the order has moved on.
  order.status = 'PENDING_PAYMENT';
  // Only the status was set back; the friend's payment is still there, and that alone must prevent
  // a second one.
  const selection = paymentSelection(world.container, order.id, order.technician.workerNo);
  await expect(selection).rejects.toThrow('订单状态已更新');
});

// However slow the machine is, a booking ends after so many tries. The time limit is for one that hangs.
const patience = 50;
test('300 bookings over a network that loses one answer in five', { timeout: 600_000 }, async () => {
  const { container, orders: api, workers, addresses } = world;
  const address = (await addresses.list()).find(({ isDefault }) => isDefault);
  const { items: technicians } = await workers.listNearby({
    addressId: address?.id,
    page: 1,
    sort: 'RECOMMENDED',
  });
  // Compares by identity, which works because the demo hands out the same order objects each time.
  const before = new Set(myOrders());
  const random = randomNumbers(7);
  const loseAnswers = () => {
    // Kept before the stub takes its place, or the stub would call itself.
    const send = fetch;
    vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
      const answer = await send(...request);
      // The request has been handled by now, so a loss hits only the answer: a draw of 0.15 loses
      // it, one of 0.2 lets it through.
      if (random() >= 0.2) return answer;
      await answer.arrayBuffer();
      throw new TypeError('The connection broke');
    });
  };

  // Starts after the address and the technicians are loaded, as those calls aren't repeated.
  loseAnswers();
  const book = async (worker: CustomerWorkerModel, wish: number) => {
    // Goes round the technician's services: with three of them, wish 4 takes the one at index 1.
    const service = worker.services[wish % worker.services.length] as BookingRequest['service'];
    // About three pages in ten come back from WeChat unpaid, which leaves orders for the loop
    // below.
    const page = await openPage({ service, worker }, random() < 0.3 ? 'nothing' : 'succeed');
    for (let tries = 0; !page.end(); tries += 1) {
      if (tries === patience) throw new Error(`A booking comes to no end: ${page.said.slice(-3).join()}`);
      await page.settled();
      const { draft, fare } = page.state();
      // Has to come before the tap, which waits for a start time and would hang without one.
      if (!draft.startTime) await chooseFirstTime(page);
      else if (fare?.hasError) await page.booking.refreshFare().catch(() => undefined);
      else await page.tap();
    }
    page.close();
    // What isn't paid yet waits among the customer's orders.
    const findUnpaid = () =>
      myOrders().find(
        (order) =>
          !before.has(order) &&
          order.status === 'PENDING_PAYMENT' &&
          order.technician.workerNo === worker.workerNo,
      );
    // A failed try is swallowed, since its answer may be lost though the payment went through.
    // Looking the order up again decides whether anything is left to pay.
    for (let order = findUnpaid(), tries = 0; order; order = findUnpaid(), tries += 1) {
      if (tries === patience) throw new Error(`${order.orderNo} can't be paid`);
      await payOrder(container, order.id, 'APP_WECHAT_MINI_PROGRAM', payWithWechat).catch(() => undefined);
    }
  };
  // As many customers in one as there are technicians.
  const bookingsEach = 300 / technicians.length;
  await Promise.all(
    technicians.map(async (worker) => {
      // One technician's bookings follow each other, while the technicians run side by side. Their
      // number must divide 300: 12 make 25 bookings each, but 7 would make 43 each, 301 in all.
      for (let wish = 0; wish < bookingsEach; wish += 1) await book(worker, wish);
    }),
  );
  // The list below is requested once, so its answer mustn't be lost.
  vi.unstubAllGlobals();

  const made = myOrders().filter((order) => !before.has(order));
  expect(made).toHaveLength(300);
  for (const { payments } of made) {
    // Tries that failed may stand beside it, but just one payment may have succeeded.
    expect(payments.filter(({ status }) => status === 'SUCCEEDED')).toHaveLength(1);
  }
  // One page large enough for all the orders, so an order absent from it is really absent from the
  // customer's list.
  const { items } = await api.list({ page: 1, pageSize: 1000 });
  const listed = new Set(items.map(({ id }) => id));
  expect(made.filter(({ id }) => !listed.has(id))).toEqual([]);
});

async function chooseFirstTime({ state, booking }: Awaited<ReturnType<typeof openPage>>, daysLater = 0) {
  const { draft, service } = state();
  // Refreshed, because other bookings may have taken times since the last load. A failure leaves
  // the draft as it is, and the caller can try again.
  const slots = await world.container
    .refresh(
      bookingSlotsByDateProvider({
        workerNo: draft.worker?.workerNo ?? '',
        addressId: draft.address?.id ?? '',
        serviceItemId: service.id,
        quantity: draft.quantity,
      }),
    )
    .catch(() => undefined);
  // Counts the days on offer, not calendar days: 0 is the first entry, 1 the second. Beyond the
  // last one nothing is chosen.
  const day = [...(slots ?? [])][daysLater];
  if (day) booking.chooseTime({ date: day[0], startTime: day[1][0] ?? '' });
}
