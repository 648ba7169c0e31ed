/*
 * Holds a schedule per technician: a repeating week, dates that differ from it, and the services
 * they have applied for. Technicians read and change their own through the worker routes, while
 * other areas can ask isOpen, visitsOf and servicesOf. Both sides use the same schedules, so a
 * change counts at once. Times within a day are minutes from midnight. Visits come from the orders
 * area and are listed as booked, without being taken out of the working hours.
 */
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type {
  WeeklyScheduleDayDto,
  WorkerScheduleSnapshotDto,
  WorkerServiceItemOptionDto,
} from '#api/worker-schedule-models.ts';
import { dateText } from '#shared/format/dates.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianWith } from '../find-technician.ts';
import { type Hours, hoursFrom, hoursOnDay, intervalOf, isWithin } from '../opening-hours.ts';
import { endOf } from '../orders/order.ts';
import { people } from '../people.ts';
import { type ServiceItem, serviceItems } from '../world/services.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

interface Schedule {
  /** Monday first. */
  week: readonly (readonly Hours[])[];
  /** Days that don't follow the week, by date; without hours the technician is off. */
  readonly ownDays: Map<string, readonly Hours[]>;
  readonly services: Map<ServiceItem, Qualification>;
}

/**
 * Keeps the platform's verdict and the technician's choice apart: a service can be booked when it
 * is APPROVED and offered, and either can change without losing the other.
 */
interface Qualification {
  readonly status: 'APPROVED' | 'PENDING' | 'REJECTED';
  readonly isOffered: boolean;
  readonly rejectionReason?: string;
}

const secondsToReview = 20;
const known = people[2];

/** When technicians work and what they offer: what they set up here is what customers can book. */
export const workerSchedules = {
  name: 'workerSchedules',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now, byItself } = use(timetable);
    const { all: allOrders } = use(orders);
    const schedules = new Map(technicians.map((technician) => [technician, usualSchedule(technician)]));
    const scheduleOf = (technician: Technician) => schedules.get(technician) as Schedule;

    // Counts calendar days instead of adding 24 hours, so a clock change doesn't shift the result
    // by an hour. setDate rolls over month ends: 31 January plus 1 day is 1 February.
    const midnight = (day: number) => {
      const date = now();
      date.setHours(0, 0, 0, 0);
      date.setDate(date.getDate() + day);
      return date;
    };

    // A date's own entry wins even when it is an empty list, since ?? moves on just for null and
    // undefined. getDay starts with Sunday as 0 but the week with Monday: (0 + 6) % 7 puts Sunday
    // at index 6, and (1 + 6) % 7 puts Monday at 0.
    const hoursOn = (technician: Technician, date: Date): readonly Hours[] => {
      const { week, ownDays } = scheduleOf(technician);
      return ownDays.get(dateText(date)) ?? week[(date.getDay() + 6) % 7] ?? [];
    };

    const isOpen = (technician: Technician, startAt: Date, minutes: number) => {
      // A visit is measured against the day it starts on, without wrapping at midnight: 23:00 for
      // 120 minutes asks for 1380 until 1500.
      const from = startAt.getHours() * 60 + startAt.getMinutes();
      return isWithin(hoursOn(technician, startAt), { from, until: from + minutes });
    };

    /** The visits that nobody else can have the technician's time for. */
    const visitsOf = (technician: Technician) =>
      allOrders.filter(
        (order) =>
          order.technician === technician &&
          !['COMPLETED', 'CANCELLED'].includes(order.status) &&
          !order.endedAt,
      );

    const describe = (technician: Technician, days = 30): WireOf<typeof WorkerScheduleSnapshotDto> => {
      const { week, ownDays } = scheduleOf(technician);
      const visits = visitsOf(technician);
      return {
        slotMinutes: 30,
        maximumAdvanceDays: days,
        startDate: dateText(now()),
        weeklyTemplate: week.map((hours, index) => ({
          dayOfWeek: index + 1,
          intervals: hours.map(intervalOf),
        })),
        days: Array.from({ length: days }, (_, day) => {
          const start = midnight(day);
          const date = dateText(start);
          // Three cases matter for source: no entry is WEEKLY, an empty one REST, and one with
          // hours CUSTOM.
          const own = ownDays.get(date);
          return {
            date,
            dayOfWeek: start.getDay() || 7,
            source: own ? (own.length > 0 ? 'CUSTOM' : 'REST') : 'WEEKLY',
            intervals: hoursOn(technician, start).map(intervalOf),
            bookedIntervals: visits
              .flatMap((visit) => hoursOnDay(start, visit.startAt, endOf(visit)) ?? [])
              .sort((one, other) => one.from - other.from)
              .map(intervalOf),
          };
        }),
      };
    };

    const mine = (c: Context) => technicianWith(accountOf(c));

    api.get('/worker/schedules', (c) => succeed(c, describe(mine(c), Number(c.req.query('days') ?? 30))));
    api.put('/worker/schedules/dates/:date', async (c) => {
      const technician = mine(c);
      const date = c.req.param('date');
      const { mode, intervals } = await c.req.json();
      const { ownDays } = scheduleOf(technician);
      // Compares as text, which relies on dateText giving dates that sort in time order. Today
      // itself can still be changed.
      if (date < dateText(now())) throw new Refusal(422, 'SCHEDULE_DATE_PASSED', '该日期已过，无法修改排班');
      // Deleting lets the date follow the week again, later changes to it included, whereas REST
      // stores an empty list that keeps the day off whatever the week says.
      if (mode === 'USE_WEEKLY') ownDays.delete(date);
      else ownDays.set(date, mode === 'REST' ? [] : hoursFrom(intervals, 48));
      return succeed(c, describe(technician));
    });
    api.put('/worker/schedules/weekly', async (c) => {
      const technician = mine(c);
      const { days } = (await c.req.json()) as { days: WireOf<typeof WeeklyScheduleDayDto>[] };
      // Builds all seven days in Monday-first order whatever the order in the request; a day left
      // out of it is treated as having no intervals. The dates in ownDays stay as they are.
      scheduleOf(technician).week = [1, 2, 3, 4, 5, 6, 7].map((dayOfWeek) =>
        hoursFrom(days.find((day) => day.dayOfWeek === dayOfWeek)?.intervals ?? []),
      );
      return succeed(c, describe(technician));
    });

    const describeServices = (technician: Technician) => {
      const { services } = scheduleOf(technician);
      return {
        items: serviceItems.map((service): WireOf<typeof WorkerServiceItemOptionDto> => {
          const qualification = services.get(service);
          return {
            id: service.id,
            name: service.name,
            subtitle: service.subtitle,
            durationMinutes: service.durationMinutes,
            priceCents: service.priceCents,
            coverImageUrl: service.coverImageUrl,
            qualificationStatus: qualification?.status,
            rejectionReason: qualification?.rejectionReason,
            selected: qualification?.isOffered ?? false,
          };
        }),
      };
    };
    const review = (technician: Technician, service: ServiceItem, rejectionReason?: string) => {
      const { services } = scheduleOf(technician);
      // Read when the verdict falls, so a service that the technician has deselected in the
      // meantime stays deselected. With no entry yet, it counts as offered.
      const { isOffered = true } = services.get(service) ?? {};
      services.set(service, {
        status: rejectionReason ? 'REJECTED' : 'APPROVED',
        isOffered,
        rejectionReason,
      });
    };

    api.get('/worker/service-items', (c) => succeed(c, describeServices(mine(c))));
    api.put('/worker/service-items', async (c) => {
      const technician = mine(c);
      const { serviceItemIds } = await c.req.json();
      const { services } = scheduleOf(technician);
      for (const service of serviceItems) {
        const isOffered = serviceItemIds.includes(service.id);
        const before = services.get(service);
        // A known service keeps its status: selecting a REJECTED one again changes isOffered and
        // starts no new review.
        if (before) services.set(service, { ...before, isOffered });
        else if (isOffered) {
          services.set(service, { status: 'PENDING', isOffered });
          byItself(secondsToReview * 1000, () => review(technician, service));
        }
      }
      return succeed(c, describeServices(technician));
    });

    return {
      isOpen,
      visitsOf,
      /** What customers can book: chosen by the technician, and approved by the platform. */
      servicesOf: (technician: Technician): readonly ServiceItem[] =>
        serviceItems.filter((service) => {
          const { status, isOffered } = scheduleOf(technician).services.get(service) ?? {};
          return isOffered && status === 'APPROVED';
        }),
      actions: {
        /** The platform looks at whether a technician is good enough at a service. */
        review: (accountId: string, serviceItemId: string, rejectionReason?: string) => {
          const service = serviceItems.find(({ id }) => id === serviceItemId);
          if (!service) throw new Error(`There is no service ${serviceItemId}`);
          review(technicianWith({ id: accountId }), service, rejectionReason);
        },
      },
    };
  },
} satisfies Area;

/** Early birds, most people, and those who like the night. */
const habits: readonly Hours[] = [
  { from: 480, until: 1200 },
  { from: 600, until: 1320 },
  { from: 600, until: 1320 },
  { from: 720, until: 1440 },
];

/**
 * Spreads technicians over the habits by the number after the first two characters of workerNo: 5
 * % 4 gives habits[1], which is 10:00 to 22:00. Those marked applying start with no hours in their
 * week. All seven days share one array, which works because weeks are replaced and not edited in
 * place.
 */
function usualSchedule({ workerNo, phone, services, marks }: Technician): Schedule {
  const hours = marks.has('applying') ? [] : [habits[Number(workerNo.slice(2)) % habits.length] as Hours];
  const offered = services.map((service): [ServiceItem, Qualification] => [
    service,
    { status: 'APPROVED', isOffered: true },
  ]);
  // One technician gets a REJECTED service to show: the first in serviceItems that they don't
  // offer. If they offer them all, there is none to refuse.
  const refused = serviceItems.find((service) => !services.includes(service));
  if (phone === known.phone && refused) {
    const rejectionReason = '证书照片不清晰，请重新上传后再申请';
    offered.push([refused, { status: 'REJECTED', isOffered: false, rejectionReason }]);
  }
  return { week: Array.from({ length: 7 }, () => hours), ownDays: new Map(), services: new Map(offered) };
}
