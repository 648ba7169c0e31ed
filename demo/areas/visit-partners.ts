/*
 * Hangs on the routes of customers and technicians, lets the real handler answer first, and after
 * a successful answer schedules what the other side does. The jobs go through byItself, so they do
 * nothing once a test has taken over. Between request and job the world may change, which is why
 * acceptance and the message at the door look at the state again when they run. Two sets keep
 * repeated requests from starting a second booking or a second acceptance for the same technician
 * or order.
 */
import type { Area } from '../area.ts';
import type { Order } from '../orders/order.ts';
import { people } from '../people.ts';
import { metersBetween, placeNamed } from '../world/places.ts';
import { regulars } from '../world/regulars.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { bookings, slotAt, timeOfSlot } from './bookings.ts';
import { checkout } from './checkout.ts';
import { conversations } from './conversations.ts';
import { orderStories } from './order-stories.ts';
import { orders } from './orders.ts';
import { realtime } from './realtime.ts';
import { reviews } from './reviews.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { workerSchedules } from './worker-schedules.ts';
import { workerServiceAreas } from './worker-service-areas.ts';

const second = 1000;
const minute = 60 * second;

/**
 * The other side of a visit, unless it has the app open itself or a test plays it: so one person alone can play
 * either. Technicians accept what is booked. Customers book whoever has never had an order, say their service code at
 * the door and, if nobody else can sign in as them, review the visit.
 */
export const visitPartners: Area = {
  name: 'visitPartners',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now, byItself } = use(timetable);
    // Technicians whose booking is scheduled or made. A failed attempt takes them out again, which
    // lets their next request schedule another.
    const awaited = new Set<Technician>();
    // Orders whose acceptance is already under way.
    const booked = new Set<Order>();
    // Looked up at each call, so a job learns who is connected when it runs, not when it was
    // scheduled.
    const isPresent = (accountId: string) => use(realtime).conversations.adapter.rooms.has(accountId);
    const write = (from: string, to: string, text: string) =>
      void use(conversations).actions.write(from, to, text);

    const book = (technician: Technician) => {
      const { travelOf } = use(workerServiceAreas);
      const travel = travelOf(technician);
      const service = use(workerSchedules).servicesOf(technician)[0];
      const slots = service ? use(bookings).slotsOf(technician, service.durationMinutes) : [];
      // Takes the first slot more than 45 whole minutes away. Rounding down means that a slot in
      // 45.9 minutes counts as 45 and is passed over, while one in 46 is taken.
      const startsAt = slots
        .map((slot) => Math.floor((timeOfSlot(slot).getTime() - now().getTime()) / minute))
        .find((minutes) => minutes > 45);
      // The regular who lives nearest to where the technician sets out. Sorting a copy keeps the
      // shared list in its order.
      const [customer] = [...regulars].sort(
        (one, other) =>
          metersBetween(travel, placeNamed(one.place)) - metersBetween(travel, placeNamed(other.place)),
      );
      // Nobody can book who offers no service or time yet. The next thing that the technician does tries again.
      if (!service || startsAt === undefined || !customer) return void awaited.delete(technician);
      const id = use(orderStories).actions.create({
        customer,
        workerNo: technician.workerNo,
        service: service.id,
        travelMode: travel.modes[0],
        bookedAt: 0,
        startsAt,
      });
      // Pays within the same job, before the greeting is written, so the order doesn't wait for a
      // payment by hand.
      const order = use(orders).named(id);
      const { initiate, settle } = use(checkout);
      settle(order, initiate(order, 'APP_WECHAT_MINI_PROGRAM'), 'succeed');
      write(
        order.customer.id,
        technician.accountId,
        `你好，我刚约了你的${service.name}，第一次约，麻烦多关照。`,
      );
    };

    // Looks every 10 seconds until the order is no longer waiting for payment, then waits again
    // before accepting. An order paid after 12 seconds is noticed at 20 and accepted at 28, or at
    // 80 if the technician is one of the people to sign in as.
    const acceptOncePaid = (order: Order) =>
      byItself(10 * second, () => {
        if (order.status === 'PENDING_PAYMENT') return acceptOncePaid(order);
        const { technician, customer, startAt } = order;
        // Leaves time to sign in as her in another browser.
        const isKnown = people.some(({ phone }) => phone === technician.phone);
        byItself((isKnown ? 60 : 8) * second, () => {
          // The order may have been cancelled or accepted during the wait, or the technician may
          // have connected and now decides in the app.
          if (order.status !== 'PENDING_WORKER_ACCEPTANCE' || isPresent(technician.accountId)) return;
          use(orders).take(order, 'accept');
          const day = `${startAt.getMonth() + 1}月${startAt.getDate()}日`;
          write(technician.accountId, customer.id, `已接单，${day} ${slotAt(startAt).startTime} 见。`);
        });
      });

    // Hono runs handlers in the order they were registered, so this has to come before the one
    // that answers, or it is never reached.
    api.post('/customer/orders', async (c, next) => {
      await next();
      if (!c.res.ok) return;
      const { id } = accountOf(c);
      const order = use(orders)
        .all.filter(({ customer }) => customer.id === id)
        .at(-1);
      // The customer's last order is taken for the one just made. If a successful request added
      // none, that is an earlier order, and the set keeps it from being scheduled twice.
      if (order && !booked.has(order)) acceptOncePaid(order);
      if (order) booked.add(order);
    });

    api.use('/worker/*', async (c, next) => {
      await next();
      if (!c.res.ok) return;
      const { id } = accountOf(c);
      const technician = technicians.find(({ accountId }) => accountId === id);
      if (!technician || awaited.has(technician)) return;
      // An order in whatever state counts, even a finished or cancelled one, so this booking is
      // only for a technician's first.
      if (use(orders).all.some((order) => order.technician === technician)) return;
      // Marked before the wait begins, since the app may send several requests within these 15
      // seconds.
      awaited.add(technician);
      byItself(15 * second, () => book(technician));
    });

    api.use('/worker/orders/:orderId/arrive', async (c, next) => {
      await next();
      if (!c.res.ok) return;
      // Read while the request is at hand, because the job runs after it has been answered.
      const { customer, technician, serviceCode } = use(orders).orderOf(c, 'worker');
      byItself(3 * second, () => {
        if (isPresent(customer.id)) return;
        write(customer.id, technician.accountId, `门开着，请进。服务码是 ${serviceCode}`);
      });
    });

    api.use('/worker/orders/:orderId/complete', async (c, next) => {
      await next();
      if (!c.res.ok) return;
      const order = use(orders).orderOf(c, 'worker');
      // The others have somebody who may sign in and write it.
      if (!regulars.some(({ phone }) => phone === order.customer.phone)) return;
      // Only regulars get this far, matched by phone, and the review follows 20 seconds after the
      // technician completes the order.
      byItself(20 * second, () =>
        use(reviews).write(order, {
          rating: 5,
          techniqueRating: 5,
          serviceRating: 5,
          tagCodes: ['PROFESSIONAL', 'ARRIVED_ON_TIME'],
          content: '第一次约，比想的还好，肩膀一下子松了。',
          anonymous: false,
        }),
      );
    });

    return {};
  },
};
