import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerWorkbenchSummaryModel } from '#api/worker-orders-models.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicians } from '../world/technicians.ts';
import { bookings, slotAt } from './bookings.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

/** A technician's day in figures, and the switch between taking orders and resting. */
export const workbench: Area = {
  name: 'workbench',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders, describe } = use(orders);
    const { resting } = use(bookings);

    const mine = (c: Context) => {
      const { id } = accountOf(c);
      const technician = technicians.find(({ accountId }) => accountId === id);
      if (!technician) throw new Refusal(403, 'WORKER_NOT_APPROVED', '技师入驻审核尚未通过');
      return technician;
    };

    api.get('/worker/workbench/summary', (c) => {
      const technician = mine(c);
      const { date: businessDate } = slotAt(now());
      const income = (list: typeof allOrders) =>
        list.reduce((sum, order) => sum + (describe(order, 'worker').workerIncome?.totalCents ?? 0), 0);
      const own = allOrders.filter((order) => order.technician === technician);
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

    const area = (c: Context): WireOf<typeof WorkerServiceAreaModel> => {
      const technician = mine(c);
      const { base, radiusMeters } = technician;
      return {
        serviceRegion: { province: base.province, city: base.city, district: base.district },
        latitude: base.latitude,
        longitude: base.longitude,
        locationName: base.name,
        radiusMeters,
        locationReady: true,
        workStatus: resting.has(technician) ? 'OFFLINE' : 'AVAILABLE',
        minimumRadiusMeters: 3000,
        defaultRadiusMeters: 10_000,
        maximumRadiusMeters: 30_000,
      };
    };
    api.get('/worker/service-area', (c) => succeed(c, area(c)));
    api.put('/worker/work-status', async (c) => {
      const { status } = await c.req.json();
      if (status === 'AVAILABLE') resting.delete(mine(c));
      else resting.add(mine(c));
      return succeed(c, area(c));
    });
    return {};
  },
};
