import type { Area } from '../area.ts';
import { runningAfterSale } from '../orders/order.ts';
import { regulars } from '../world/regulars.ts';
import { afterSales } from './after-sales.ts';
import { orderStories } from './order-stories.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

const minute = 60_000;
const day = 24 * 60;
const daysToRemember = 92;

/** Three months of visits to regular customers: what a technician lives on. */
export const regularVisits: Area = {
  name: 'regularVisits',
  open({ now, use }) {
    const { create } = use(orderStories).actions;
    const { accountWith } = use(sessions);
    const { remember } = use(timetable);
    const { apply, answer } = use(afterSales);
    const { named } = use(orders);
    for (const { phone, name, photoUrl } of regulars) {
      Object.assign(accountWith(phone), { name, avatarUrl: photoUrl });
    }

    const minutesUntil = (daysAgo: number, hour: number) => {
      const time = now();
      time.setDate(time.getDate() - daysAgo);
      time.setHours(hour, 0, 0, 0);
      return Math.round((time.getTime() - now().getTime()) / minute);
    };
    const visit = (index: number, startsAt: number) => {
      const customer = regulars[index % regulars.length] ?? regulars[0];
      const service = customer?.services[index % customer.services.length] ?? 'head';
      return create({ customer, service, startsAt, bookedAt: startsAt - 20 * 60, until: 'complete' });
    };

    for (let daysAgo = daysToRemember; daysAgo > 2; daysAgo -= 1) {
      // Two days off in ten, and two visits on every third of the others.
      if (daysAgo % 5 === 4) continue;
      const first = visit(daysAgo, minutesUntil(daysAgo, 11 + (daysAgo % 4)));
      if (daysAgo % 3 === 0) visit(daysAgo + 2, minutesUntil(daysAgo, 18 + (daysAgo % 2)));
      if (daysAgo % 30 === 20) {
        // The money had arrived already when the customer complained.
        const order = named(first);
        const at = (days: number, play: () => unknown) =>
          remember(new Date(order.startAt.getTime() + days * day * minute), play);
        at(3, () =>
          apply(order, {
            reasonCode: 'SERVICE_DISSATISFIED',
            reasonText: '第二天肩膀还是很酸，希望退一部分',
            requestedRefundAmountCents: 6000,
          }),
        );
        at(3.1, () => {
          const afterSale = runningAfterSale(order);
          if (afterSale) answer(afterSale, 'AGREE', '已和客户沟通，同意退一部分');
        });
      }
    }
    // Its money arrives within half an hour.
    visit(1, -day - 30);
    return {};
  },
};
