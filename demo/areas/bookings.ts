import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { BookingSettingsModel } from '#api/booking-settings-models.ts';
import type { CustomerDrivingRouteModel, FareEstimateModel } from '#api/customer-workers-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianOf } from '../find-technician.ts';
import { minuteOfDay } from '../opening-hours.ts';
import { endOf } from '../orders/order.ts';
import { cancellationPolicy } from '../orders/refund-rules.ts';
import { metersBetween, type Point } from '../world/places.ts';
import { type ServiceItem, serviceItems } from '../world/services.ts';
import type { Technician } from '../world/technicians.ts';
import { addresses } from './addresses.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { workerSchedules } from './worker-schedules.ts';
import { workerServiceAreas } from './worker-service-areas.ts';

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
    const { isOpen, visitsOf } = use(workerSchedules);
    const { resting, travelOf } = use(workerServiceAreas);
    const quotes = new Map<string, Quote>();
    const settings = {
      alipayPaymentEnabled: true,
      minimumBookingLeadMinutes: 60,
      timeSlotMinutes: slotMinutes,
      customerUnreachablePolicy: cancellationPolicy,
    } satisfies WireOf<typeof BookingSettingsModel>;

    /** Whether no other visit is in the way, nor the time to get there and back. */
    const hasTime = (technician: Technician, startAt: Date, minutes: number) => {
      const margin = minutesBetweenVisits * minute;
      const from = startAt.getTime() - margin;
      const until = startAt.getTime() + minutes * minute + margin;
      return !visitsOf(technician).some(
        (visit) => visit.startAt.getTime() < until && endOf(visit).getTime() > from,
      );
    };
    const isFree = (technician: Technician, startAt: Date, minutes: number) =>
      isOpen(technician, startAt, minutes) && hasTime(technician, startAt, minutes);

    const slotsOf = (technician: Technician, minutes: number, atMost = Infinity) => {
      const earliest = now().getTime() + settings.minimumBookingLeadMinutes * minute;
      const slots: { date: string; startTime: string }[] = [];
      if (resting.has(technician)) return slots;
      for (let day = 0; day < daysAhead; day += 1) {
        for (let time = 0; time < 24 * 60; time += slotMinutes) {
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

    /** Roads are longer than the bird's way. Some places have none. */
    const routeTo = (
      technician: Technician,
      place: Point,
    ): WireOf<typeof CustomerDrivingRouteModel> | undefined => {
      if (technician.marks.has('no-route')) return undefined;
      const distanceMeters = Math.round(metersBetween(travelOf(technician), place) * 1.32);
      return { distanceMeters, durationSeconds: 240 + Math.round(distanceMeters / 7.5) };
    };

    const quote = (accountId: string, visit: Visit) => {
      const technician = technicianOf(visit.workerNo);
      const address = findAddress(accountId, visit.addressId);
      if (!isLocated(address)) throw new Refusal(422, 'ADDRESS_NOT_LOCATED', '请先完善服务地址的定位');
      const travel = travelOf(technician);
      const straightLineDistanceMeters = metersBetween(travel, address);
      const distanceMeters = routeTo(technician, address)?.distanceMeters ?? straightLineDistanceMeters;
      const freeTravelDistanceMeters = travel.freeMeters;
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
      slotsOf,
      hasTime,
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
        /** The times that a customer can choose for a visit of so many minutes. */
        slotsOf: (workerNo: string, minutes = 60) => slotsOf(technicianOf(workerNo), minutes),
      },
    };
  },
} satisfies Area;

export function serviceOf(serviceItemId: string | undefined): ServiceItem {
  const service = serviceItems.find(({ id }) => id === serviceItemId);
  if (!service) throw new Refusal(404, 'SERVICE_ITEM_NOT_FOUND', '服务项目已下架');
  return service;
}

export const isLocated = (place: {
  readonly latitude?: number | null;
  readonly longitude?: number | null;
}): place is Point => typeof place.latitude === 'number' && typeof place.longitude === 'number';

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

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** A time as bookings write it, in the local time of this machine, as the browser beside it shows it. */
export const slotAt = (time: Date) => ({
  date: `${time.getFullYear()}-${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())}`,
  startTime: `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`,
});

export const timeOfSlot = ({ date, startTime }: { readonly date: string; readonly startTime: string }) =>
  new Date(`${date}T${startTime}:00`);
