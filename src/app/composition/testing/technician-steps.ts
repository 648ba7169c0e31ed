/*
 * Steps in which a technician withdraws money and saves schedule, services, work status, area and
 * travel policy. Each sends fixed values and then looks for exactly these in the matching provider
 * or, for the withdrawal, in the demo backend. The saves replace a state, so their counts stay the
 * same when a request is sent twice.
 */
import { workerFinance } from '#demo/areas/worker-finance.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { createWithdrawal, withdraw } from '#features/finance/application/withdraw.ts';
import {
  saveScheduleDay,
  saveWeeklySchedule,
  workerScheduleProvider,
} from '#features/schedule/application/worker-schedule.ts';
import {
  saveServiceItems,
  workerServiceItemsProvider,
} from '#features/schedule/application/worker-service-items.ts';
import {
  saveTravelPolicy,
  workerCommercialPolicyProvider,
} from '#features/service-area/application/commercial-policy.ts';
import {
  saveServiceArea,
  switchWorkStatus,
  workerServiceAreaProvider,
} from '#features/service-area/application/service-area.ts';
import type { Step } from './step.ts';

const technician = accountIdOf(people[2]);
/**
 * An index into the schedule's days, which are taken to start with today.
 */
const tomorrow = 1;

/** What a technician sets up, and the money that they have paid out. */
export const technicianSteps: readonly Step[] = [
  {
    command: createWithdrawal,
    mayRepeat: true,
    request: 'POST /worker/finance/withdrawals',
    run: (app) => withdraw(app, 1234),
    // The odd amount tells this withdrawal from others that the account may have. A second one of
    // 1234 cents would make the count 2.
    times: (_, { demo }) =>
      demo
        .use(workerFinance)
        .actions.withdrawalsOf(technician)
        .filter(({ requestedAmountCents }) => requestedAmountCents === 1234).length,
  },
  {
    command: saveScheduleDay,
    request: 'PUT /worker/schedules/dates/*',
    mayRepeat: true,
    // The date comes from the loaded schedule and not from a constant, so the step works on
    // whatever day the demo world is at.
    async run(app) {
      const { days } = await app.outcome(workerScheduleProvider);
      await saveScheduleDay(app, {
        date: days[tomorrow]?.date ?? '',
        mode: 'custom',
        touched: { '12:00': false },
      });
    },
    // Counts custom days without asking for the date, so the step shows only if tomorrow was not
    // custom before.
    times: async (app) =>
      (await app.outcome(workerScheduleProvider)).days.filter(({ source }) => source === 'CUSTOM').length,
  },
  {
    command: saveWeeklySchedule,
    request: 'PUT /worker/schedules/weekly',
    mayRepeat: true,
    run: (app) => saveWeeklySchedule(app, { '3 07:00 08:00': true }),
    // Looks at the first interval of each day only. The slot from 07:00 to 08:00 counts while it
    // stands alone; joined with the next one it would end at 09:00 and be missed.
    times: async (app) =>
      (await app.outcome(workerScheduleProvider)).weeklyTemplate.filter(
        ({ intervals }) => intervals[0]?.endTime === '08:00',
      ).length,
  },
  {
    command: saveServiceItems,
    request: 'PUT /worker/service-items',
    mayRepeat: true,
    run: (app) => saveServiceItems(app, { head: false }),
    // Gives 1 if the item is listed and switched off, and 0 if it is not listed at all.
    times: async (app) =>
      (await app.outcome(workerServiceItemsProvider)).filter(({ id, selected }) => id === 'head' && !selected)
        .length,
  },
  {
    command: switchWorkStatus,
    request: 'PUT /worker/work-status',
    mayRepeat: true,
    run: (app) => switchWorkStatus(app, 'OFFLINE'),
    times: async (app) => Number((await app.outcome(workerServiceAreaProvider)).workStatus === 'OFFLINE'),
  },
  {
    command: saveServiceArea,
    request: 'PUT /worker/service-area',
    mayRepeat: true,
    run: (app) =>
      saveServiceArea(app, {
        latitude: 30.2,
        longitude: 120.1,
        locationName: '武林广场',
        radiusMeters: 5000,
      }),
    times: async (app) => Number((await app.outcome(workerServiceAreaProvider)).locationName === '武林广场'),
  },
  {
    command: saveTravelPolicy,
    request: 'PUT /worker/travel-policy',
    mayRepeat: true,
    run: (app) =>
      saveTravelPolicy(app, {
        supportedTravelModes: ['TRANSIT'],
        freeTravelEnabled: false,
        freeTravelDistanceMeters: 0,
      }),
    // The number of modes stands for the change: 1 after this save, whichever mode it is. A policy
    // that had one mode before would look the same.
    times: async (app) => (await app.outcome(workerCommercialPolicyProvider)).supportedTravelModes.length,
  },
];
