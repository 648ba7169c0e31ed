import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { BookingSettingsModel } from '#api/booking-settings-models.ts';
import type { CustomerDrivingRouteModel, FareEstimateModel } from '#api/customer-workers-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { endOf } from '../orders/order.ts';
import { cancellationPolicy } from '../orders/refund-rules.ts';
import { metersBetween, type Point } from '../world/places.ts';
import { type ServiceItem, serviceItems } from '../world/services.ts';
import { type Technician, technicianNumbered, technicians } from '../world/technicians.ts';
import { addresses } from './addresses.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

const minute = 60_000;
const slotMinutes = 30;
const daysAhead = 14;
const minutesBetweenVisits = 30;
const minutesOfQuote = 10;

const fareRules: WireOf<typeof FareEstimateModel>['policySnapshot'] = {
  transitFlatFareCents: 1000,
  fareDaytimeStartMinute: 360,
  fareDaytimeEndMinute: 1320,
  fareBaseDistanceMeters: 3000,
  fareTier1EndMeters: 10_000,
  dayBaseFareCents: 1300,
  dayTier1PerKilometerCents: 250,
  dayTier2PerKilometerCents: 375,
  nightBaseFareCents: 1600,
  nightTier1PerKilometerCents: 300,
  nightTier2PerKilometerCents: 450,
};

/** What a fare depends on. */
interface Visit {
  readonly workerNo: string;
  readonly addressId: string;
  readonly date: string;
  readonly startTime: string;
  readonly travelMode: string;
}

interface Quote extends Visit {
  readonly id: string;
  readonly accountId: string;
  readonly fareCents: number;
  readonly expiresAt: Date;
}

/** When technicians can come, and what their way costs. */
export const bookings = {
  name: 'bookings',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { find: findAddress } = use(addresses);
    const { now } = use(timetable);
    const { all: allOrders } = use(orders);
    const quotes = new Map<string, Quote>();
    /** Who takes no orders now. */
    const resting = new Set(technicians.filter(({ marks }) => marks.has('offline')));
    const settings = {
      alipayPaymentEnabled: true,
      minimumBookingLeadMinutes: 60,
      timeSlotMinutes: slotMinutes,
      customerUnreachablePolicy: cancellationPolicy,
    } satisfies WireOf<typeof BookingSettingsModel>;

    const isFree = (technician: Technician, startAt: Date, minutes: number) => {
      const margin = minutesBetweenVisits * minute;
      const from = startAt.getTime() - margin;
      const until = startAt.getTime() + minutes * minute + margin;
      return !allOrders.some(
        (order) =>
          order.technician === technician &&
          !['COMPLETED', 'CANCELLED'].includes(order.status) &&
          !order.endedAt &&
          order.startAt.getTime() < until &&
          endOf(order).getTime() > from,
      );
    };

    const slotsOf = (technician: Technician, minutes: number, atMost = Infinity) => {
      const earliest = now().getTime() + settings.minimumBookingLeadMinutes * minute;
      const [opensAt, closesAt] = hoursOf(technician);
      const slots: { date: string; startTime: string }[] = [];
      if (resting.has(technician)) return slots;
      for (let day = 0; day < daysAhead; day += 1) {
        for (let time = opensAt; time + minutes <= closesAt; time += slotMinutes) {
          const startAt = now();
          startAt.setDate(startAt.getDate() + day);
          startAt.setHours(0, time, 0, 0);
          if (startAt.getTime() >= earliest && isFree(technician, startAt, minutes))
            slots.push(slotAt(startAt));
          if (slots.length === atMost) return slots;
        }
      }
      return slots;
    };

    /** The technician, the address and the length of a visit that a request asks about. */
    const wishOf = (c: Context) => {
      const { workerNo, serviceItemId, addressId, quantity } = c.req.query();
      return {
        technician: technicianOf(workerNo),
        address: findAddress(accountOf(c).id, addressId),
        minutes: serviceOf(serviceItemId).durationMinutes * Number(quantity),
      };
    };

    const quote = (accountId: string, visit: Visit) => {
      const technician = technicianOf(visit.workerNo);
      const address = findAddress(accountId, visit.addressId);
      if (!isLocated(address)) throw new Refusal(422, 'ADDRESS_NOT_LOCATED', '请先完善服务地址的定位');
      const straightLineDistanceMeters = metersBetween(technician.base, address);
      const distanceMeters = routeTo(technician, address)?.distanceMeters ?? straightLineDistanceMeters;
      const freeTravelDistanceMeters = technician.radiusMeters >= 15_000 ? 3000 : 0;
      const withinFreeDistance = distanceMeters <= freeTravelDistanceMeters;
      const isTransit = visit.travelMode === 'TRANSIT';
      const oneWayFareCents = isTransit
        ? fareRules.transitFlatFareCents
        : taxiFareCents(distanceMeters, minuteOfDay(visit.startTime));
      const totalFareCents = withinFreeDistance ? 0 : oneWayFareCents * (isTransit ? 1 : 2);
      const quoted: Quote = {
        ...visit,
        id: randomUUID(),
        accountId,
        fareCents: totalFareCents,
        expiresAt: new Date(now().getTime() + minutesOfQuote * minute),
      };
      quotes.set(quoted.id, quoted);
      return {
        travelMode: visit.travelMode,
        distanceMeters,
        drivingDistanceMeters: distanceMeters,
        straightLineDistanceMeters,
        freeTravelEnabled: freeTravelDistanceMeters > 0,
        freeTravelDistanceMeters,
        withinFreeDistance,
        oneWayFareCents,
        totalFareCents,
        fareBelongsToWorker: true,
        policySnapshot: fareRules,
        fareQuoteId: quoted.id,
        fareQuoteExpiresAt: quoted.expiresAt.toISOString(),
      } satisfies WireOf<typeof FareEstimateModel>;
    };

    api.get('/public/booking-settings', (c) => succeed(c, settings));
    api.get('/customer/workers/available-slots', (c) => {
      const { technician, minutes } = wishOf(c);
      return succeed(c, { slots: slotsOf(technician, minutes) });
    });
    api.get('/customer/workers/first-available-slot', (c) => {
      const { technician, minutes } = wishOf(c);
      return succeed(c, { slot: slotsOf(technician, minutes, 1)[0] });
    });
    api.get('/customer/workers/fare-estimate', (c) =>
      succeed(c, quote(accountOf(c).id, c.req.query() as unknown as Visit)),
    );
    api.post('/customer/workers/driving-routes', async (c) => {
      const { workerNos, ...place } = await c.req.json();
      return succeed(c, {
        items: workerNos.map((workerNo: string) => ({
          workerNo,
          route: routeTo(technicianOf(workerNo), place) ?? null,
        })),
      });
    });

    return {
      resting,
      slotsOf,
      isFree,
      quote,
      /** What was promised for the way, while the promise lasts. */
      quotedFareCents: (accountId: string, quoteId: string, visit: Visit) => {
        const quoted = quotes.get(quoteId);
        const isGood =
          quoted?.accountId === accountId &&
          quoted.expiresAt > now() &&
          (['workerNo', 'addressId', 'date', 'startTime', 'travelMode'] as const).every(
            (key) => quoted[key] === visit[key],
          );
        if (!isGood) throw new Refusal(409, 'FARE_QUOTE_EXPIRED', '出行费报价已过期，请重新确认');
        return quoted.fareCents;
      },
      actions: {
        /** The technician goes home, or takes orders again. */
        rest: (workerNo: string, isResting = true) => {
          if (isResting) resting.add(technicianOf(workerNo));
          else resting.delete(technicianOf(workerNo));
        },
      },
    };
  },
} satisfies Area;

export function technicianOf(workerNo: string | undefined): Technician {
  const technician = technicianNumbered(workerNo ?? '');
  if (!technician) throw new Refusal(404, 'WORKER_NOT_FOUND', '技师不存在');
  return technician;
}

export function serviceOf(serviceItemId: string | undefined): ServiceItem {
  const service = serviceItems.find(({ id }) => id === serviceItemId);
  if (!service) throw new Refusal(404, 'SERVICE_ITEM_NOT_FOUND', '服务项目已下架');
  return service;
}

export const isLocated = (place: {
  readonly latitude?: number | null;
  readonly longitude?: number | null;
}): place is Point => typeof place.latitude === 'number' && typeof place.longitude === 'number';

/** Early birds, most people, and those who like the night: from and until, in minutes of the day. */
function hoursOf({ workerNo }: Technician): readonly [number, number] {
  const habits = [
    [480, 1200],
    [600, 1320],
    [600, 1320],
    [720, 1440],
  ] as const;
  return habits[Number(workerNo.slice(2)) % habits.length] ?? habits[1];
}

/** Roads are longer than the bird's way. Some places have none. */
function routeTo(
  { base, marks }: Technician,
  place: Point,
): WireOf<typeof CustomerDrivingRouteModel> | undefined {
  if (marks.has('no-route')) return undefined;
  const distanceMeters = Math.round(metersBetween(base, place) * 1.32);
  return { distanceMeters, durationSeconds: 240 + Math.round(distanceMeters / 7.5) };
}

function taxiFareCents(meters: number, startMinute: number) {
  const rules = fareRules;
  const isDay = startMinute >= rules.fareDaytimeStartMinute && startMinute < rules.fareDaytimeEndMinute;
  const [base, tier1, tier2] = isDay
    ? [rules.dayBaseFareCents, rules.dayTier1PerKilometerCents, rules.dayTier2PerKilometerCents]
    : [rules.nightBaseFareCents, rules.nightTier1PerKilometerCents, rules.nightTier2PerKilometerCents];
  const kilometersBeyond = (from: number) => Math.max(0, meters - from) / 1000;
  const beyondTier1 = kilometersBeyond(rules.fareTier1EndMeters);
  const inTier1 = kilometersBeyond(rules.fareBaseDistanceMeters) - beyondTier1;
  return Math.round((base + inTier1 * tier1 + beyondTier1 * tier2) / 10) * 10;
}

function minuteOfDay(time: string) {
  const [hour = 0, minutes = 0] = time.split(':').map(Number);
  return hour * 60 + minutes;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** A time as bookings write it, in the local time of this machine, as the browser beside it shows it. */
export const slotAt = (time: Date) => ({
  date: `${time.getFullYear()}-${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())}`,
  startTime: `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`,
});

export const timeOfSlot = ({ date, startTime }: { readonly date: string; readonly startTime: string }) =>
  new Date(`${date}T${startTime}:00`);
