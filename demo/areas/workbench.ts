/*
 * Answers one request with the signed-in technician's figures for the current business day. The
 * clock's time and the start of each order go through the same slotAt, so both are dated by one
 * rule. Nothing is stored: every request filters the shared order list again and adds up the
 * incomes.
 */
import type { WireOf } from '#api/json/index.ts';
import type { WorkerWorkbenchSummaryModel } from '#api/worker-orders-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { technicianWith } from '../find-technician.ts';
import { slotAt } from './bookings.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/** A technician's day in figures. */
export const workbench: Area = {
  name: 'workbench',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders, describe } = use(orders);

    api.get('/worker/workbench/summary', (c) => {
      const technician = technicianWith(accountOf(c));
      const { date: businessDate } = slotAt(now());
      // An order whose description carries no workerIncome adds 0 instead of turning the sum into
      // NaN.
      const income = (list: typeof allOrders) =>
        list.reduce((sum, order) => sum + (describe(order, 'worker').workerIncome?.totalCents ?? 0), 0);
      const own = allOrders.filter((order) => order.technician === technician);
      // Acceptance and start date both matter here, whereas pendingOrderCount below is taken from
      // own and so isn't bound to a day.
      const today = own.filter(
        ({ startAt, status, at }) =>
          slotAt(startAt).date === businessDate && status !== 'CANCELLED' && at.accept !== undefined,
      );
      return succeed(c, {
        businessDate,
        todayIncomeCents: income(today.filter(({ status }) => status === 'COMPLETED')),
        todayEstimatedIncomeCents: income(today),
        todayOrderCount: today.length,
        pendingOrderCount: own.filter(({ status }) => status === 'PENDING_WORKER_ACCEPTANCE').length,
      } satisfies WireOf<typeof WorkerWorkbenchSummaryModel>);
    });

    return {};
  },
};
