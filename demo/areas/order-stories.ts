import type { Area } from '../area.ts';
import { technicianOf } from '../find-technician.ts';
import {
  type AfterSale,
  endOf,
  type Incident,
  type Order,
  type OrderStep,
  runningAfterSale,
} from '../orders/order.ts';
import { people } from '../people.ts';
import { serviceItems } from '../world/services.ts';
import { technicians } from '../world/technicians.ts';
import { addresses } from './addresses.ts';
import { afterSales } from './after-sales.ts';
import { bookings, serviceOf, slotAt } from './bookings.ts';
import { checkout } from './checkout.ts';
import { incidents, samplePhoto } from './incidents.ts';
import { orders } from './orders.ts';
import { reviews } from './reviews.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

const minute = 60_000;
const hour = 60;
const day = 24 * hour;
const [lin, zhou, shen] = people;

const isShen = ({ phone }: { readonly phone: string }) => phone === shen.phone;

interface Story {
  readonly customer?: { readonly phone: string };
  readonly workerNo?: string;
  readonly service: string;
  readonly quantity?: number;
  readonly travelMode?: string;
  readonly couponId?: string;
  readonly remark?: string;
  /** The last thing that happened. Nothing did when it is missing. */
  readonly until?: Exclude<OrderStep, 'cancel' | 'breakOff'>;
  /** In minutes from now. When left out, the last thing has just happened. */
  readonly bookedAt?: number;
  readonly startsAt?: number;
}

/** When a visit begins of which this was the last thing. */
const usualStart = {
  pay: day + 60,
  accept: day + 60,
  depart: 15,
  arrive: 1,
  start: -5,
  complete: -day,
};

const course: readonly OrderStep[] = ['pay', 'accept', 'depart', 'arrive', 'start', 'complete'];

/** What happened before the start: the same steps that people take, at earlier times. */
export const orderStories = {
  name: 'orderStories',
  open({ now, use }) {
    const time = use(timetable);
    const { place, take, cancel, moveAfterSale } = use(orders);
    const { listOf } = use(addresses);
    const { quote } = use(bookings);
    const { initiate, settle } = use(checkout);
    const { write } = use(reviews);
    const { apply, answer, close, dispute, decide } = use(afterSales);
    const { begin, submit } = use(incidents);
    const apart = (order: Order) => runningAfterSale(order) as AfterSale;
    const { accountWith } = use(sessions);
    const at = <Result>(minutes: number, play: () => Result) =>
      time.remember(new Date(now().getTime() + minutes * minute), play);

    const play = (story: Story): Order => {
      const { until, quantity = 1, travelMode = 'TAXI', couponId } = story;
      const { startsAt = usualStart[until ?? 'pay'] } = story;
      const { bookedAt = Math.min(startsAt - 5 * hour, -3) } = story;
      const customer = accountWith((story.customer ?? lin).phone);
      const technician = technicianOf(story.workerNo ?? technicians.find(isShen)?.workerNo);
      const service = serviceOf(story.service);
      const address = listOf(customer.id)[0];
      if (!address) throw new Error(`${customer.name} has no address`);
      const startAt = atHalfHour(now().getTime() + startsAt * minute, startsAt > 0);
      const order = at(bookedAt, () => {
        const { workerNo } = technician;
        const visit = { workerNo, addressId: address.id, travelMode, ...slotAt(startAt) };
        return place({
          customer,
          technician,
          service,
          quantity,
          address,
          travelMode,
          remark: story.remark,
          startAt,
          couponId,
          price: {
            serviceCents: service.priceCents * quantity - (couponId ? 2000 : 0),
            fareCents: quote(customer.id, visit).totalFareCents,
          },
        });
      });
      const appointment = (startAt.getTime() - now().getTime()) / minute;
      const usual: Partial<Record<OrderStep, number>> = {
        pay: bookedAt + 1,
        accept: bookedAt + 2,
        depart: appointment - 40,
        arrive: appointment - 6,
        start: appointment,
        complete: appointment + (endOf(order).getTime() - startAt.getTime()) / minute,
      };
      const steps = until ? course.slice(0, course.indexOf(until) + 1) : [];
      steps.forEach((step, index) => {
        // What has happened lies in the past, even if the appointment doesn't.
        at(Math.min(usual[step] ?? 0, index - steps.length), () => {
          if (step === 'pay') settle(order, initiate(order, 'APP_WECHAT_MINI_PROGRAM'), 'succeed');
          else take(order, step);
        });
      });
      return order;
    };

    // What both of them find today, one of every state.
    play({ service: 'head', bookedAt: -2, startsAt: 3 * day + 90, couponId: 'coupon-locked' });
    play({
      service: 'shoulder-neck',
      bookedAt: -4,
      startsAt: 2 * day,
      until: 'pay',
      remark: '门口有快递柜，按 1203 门铃',
    });
    play({ service: 'sleep', bookedAt: -5 * hour, startsAt: day + 60, until: 'accept' });
    const onTheWay = play({ service: 'full-body', bookedAt: -6 * hour, until: 'depart' });
    at(-1, () => {
      const { base } = onTheWay.technician;
      onTheWay.position = {
        latitude: (base.latitude + (onTheWay.address.latitude ?? 0)) / 2,
        longitude: (base.longitude + (onTheWay.address.longitude ?? 0)) / 2,
        accuracyMeters: 18,
        acquiredAt: time.now().toISOString(),
      };
    });
    play({ service: 'back', bookedAt: -7 * hour, until: 'arrive' });
    play({ service: 'full-body', bookedAt: -8 * hour, until: 'start' });
    play({ service: 'foot-bath', bookedAt: -2 * day, startsAt: -day, until: 'complete' });
    play({ customer: zhou, service: 'head', bookedAt: -3, startsAt: day + 5 * hour, until: 'pay' });
    play({
      customer: zhou,
      service: 'shoulder-neck',
      bookedAt: -9 * hour,
      startsAt: 2 * day + 180,
      until: 'accept',
    });

    const refused = play({ service: 'head', bookedAt: -4 * day, startsAt: -3 * day, until: 'pay' });
    at(-4 * day + 9, () => cancel(refused, 'WORKER_REJECTED'));
    const changedMind = play({
      service: 'back',
      bookedAt: -6 * day,
      startsAt: -5 * day,
      until: 'accept',
      couponId: 'coupon-returned',
    });
    at(-6 * day + 40, () => cancel(changedMind, 'CUSTOMER_CANCELLED'));
    play({ service: 'sleep', bookedAt: -7 * day, startsAt: -6 * day });

    // Disputes, one in every state that keeps them open, and some that are settled.
    const late = { reasonCode: 'SERVICE_DISSATISFIED', reasonText: '技师迟到二十分钟，希望退一部分' };
    const asked = play({ workerNo: 'JS1005', service: 'shoulder-neck', until: 'complete' });
    at(-60, () => apply(asked, { ...late, requestedRefundAmountCents: 5000 }));
    const askedShen = play({ service: 'back', startsAt: -2 * day, until: 'complete' });
    at(-50, () => apply(askedShen, { ...late, requestedRefundAmountCents: 6000 }));
    const refusedRefund = play({ service: 'sleep', startsAt: -2 * day - 300, until: 'complete' });
    at(-300, () => apply(refusedRefund, { ...late, requestedRefundAmountCents: 26_800 }));
    at(-200, () => answer(apart(refusedRefund), 'REJECT', '服务时长足够，已和客户说明'));
    const partly = play({ service: 'full-body', startsAt: -4 * day, until: 'complete' });
    at(-3 * day, () => apply(partly, { ...late, requestedRefundAmountCents: 8000 }));
    at(-3 * day + 90, () => answer(apart(partly), 'AGREE', '确实晚到了，抱歉'));
    const stuck = play({ workerNo: 'JS1030', service: 'stretching', startsAt: -3 * day, until: 'complete' });
    at(-2 * day, () => apply(stuck, { ...late, requestedRefundAmountCents: 3000 }));
    at(-2 * day + 60, () => {
      answer(apart(stuck), 'AGREE', '同意');
      use(orders).actions.failRefund(stuck.id);
    });
    const unfounded = play({ service: 'head', startsAt: -5 * day, until: 'complete' });
    at(-4 * day, () =>
      apply(unfounded, { reasonCode: 'OTHER', reasonText: '想退款', requestedRefundAmountCents: 16_800 }),
    );
    at(-4 * day + 60, () => answer(apart(unfounded), 'REJECT', '服务已按约定完成'));
    at(-4 * day + 90, () => moveAfterSale(apart(unfounded), 'customerAsksPlatform'));
    at(-3 * day, () => decide(apart(unfounded), false, '服务记录完整，未发现异常'));
    const takenBack = play({ service: 'foot-bath', startsAt: -6 * day, until: 'complete' });
    at(-5 * day, () => apply(takenBack, { ...late, requestedRefundAmountCents: 2000 }));
    at(-5 * day + 30, () => close(apart(takenBack), 'CUSTOMER_WITHDREW'));

    // At the door today: plans that wait for an answer, and customers whom nobody reaches.
    const brokenOff = play({ service: 'head', startsAt: -30, until: 'arrive' });
    at(-5, () => dispute(brokenOff, 'CUSTOMER', '客户临时要出门，已当面说好'));
    const disagreed = play({ customer: zhou, service: 'back', startsAt: -60, until: 'arrive' });
    at(-40, () => dispute(disagreed, 'CUSTOMER', '客户对到达时间不满意，不愿开始'));
    at(-30, () => moveAfterSale(apart(disagreed), 'customerRefuses'));
    const waiting = play({ customer: zhou, service: 'head', startsAt: -30, until: 'arrive' });
    at(-6, () => begin(waiting));
    const missed = play({ service: 'foot-bath', startsAt: -120, until: 'arrive' });
    at(-100, () => begin(missed));
    at(-80, () =>
      submit(missed, apart(missed).incident as Incident, [samplePhoto], '电话三次无人接听，门铃无人应答'),
    );
    const missedEarlier = play({ service: 'shoulder-neck', startsAt: -9 * day, until: 'arrive' });
    at(-9 * day + 5, () => begin(missedEarlier));
    at(-9 * day + 25, () => {
      const { incident } = apart(missedEarlier);
      submit(missedEarlier, incident as Incident, [samplePhoto], '敲门无人应答');
    });
    at(-9 * day + 180, () => decide(apart(missedEarlier), true, '已核实通话记录'));

    // A year of visits, with whoever offers the service.
    for (let index = 0; index < 26; index += 1) {
      const service = serviceItems[(index * 5) % serviceItems.length]?.id ?? '';
      const able = technicians.filter(
        ({ services, base, marks }) =>
          services.some(({ id }) => id === service) && base.city === '杭州市' && !marks.has('applying'),
      );
      const visited = play({
        customer: index % 5 === 4 ? zhou : lin,
        workerNo:
          (index % 3 === 0 ? able.find(isShen) : undefined)?.workerNo ??
          able[(index * 7) % able.length]?.workerNo,
        service,
        couponId: index === 25 ? 'coupon-used' : undefined,
        bookedAt: -(index * 13 + 9) * day,
        startsAt: -(index * 13 + 8) * day + (index % 9) * 60,
        until: 'complete',
      });
      if (index % 2 === 0) {
        at(-(index * 13 + 6) * day, () =>
          write(visited, {
            rating: 5,
            techniqueRating: 5,
            serviceRating: index % 4 === 0 ? 5 : 4,
            tagCodes: ['PROFESSIONAL', 'ARRIVED_ON_TIME'],
            content: index % 4 === 0 ? '很准时，手法也好，下次还约。' : '',
            anonymous: index % 8 === 0,
          }),
        );
      }
    }

    return {
      actions: {
        /** Makes an order that has come so far, and returns its id. */
        create: (story: Story) => play(story).id,
      },
    };
  },
} satisfies Area;

function atHalfHour(time: number, isAhead: boolean) {
  const halfHours = time / (30 * minute);
  return new Date((isAhead ? Math.ceil(halfHours) : Math.floor(halfHours)) * 30 * minute);
}
