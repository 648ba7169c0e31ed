/*
 * Plays a technician without orders against a world with a clock it moves by hand. Reading the
 * workbench both shows the pending orders and, as a request by the technician, can set off the
 * next booking attempt.
 */
import { expect, test } from 'vitest';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { WorkerScheduleApi } from '#api/worker-schedule-api.ts';
import { accountIdOf, people } from '../people.ts';
import { openWorld } from '../testing/open-world.ts';
import { timetable } from './timetable.ts';
import { workerProfiles } from './worker-profiles.ts';

test('somebody books a new technician as soon as there are hours to book, and once', async () => {
  const { demo, endpoint, signIn } = await openWorld();
  const [, , , newcomer] = people;
  demo.use(workerProfiles).actions.approve(accountIdOf(newcomer));
  const token = await signIn(newcomer);
  const waitingOrders = async () => {
    // Twenty seconds outlast the 15 that visitPartners waits before it books. The clock has to
    // move first, as catchUp runs only what is due by then.
    demo.control.passTime(20_000);
    demo.use(timetable).actions.catchUp();
    return (await endpoint(WorkerOrdersApi).getWorkbenchSummary(token)).pendingOrderCount;
  };
  expect([await waitingOrders(), await waitingOrders()]).toEqual([0, 0]);
  const allDay = [{ startTime: '00:00', endTime: '24:00' }];
  await endpoint(WorkerScheduleApi).updateWeekly(
    token,
    [1, 2, 3, 4, 5, 6, 7].map((dayOfWeek) => ({ dayOfWeek, intervals: allDay })),
  );
  expect([await waitingOrders(), await waitingOrders(), await waitingOrders()]).toEqual([1, 1, 1]);
  await demo.close();
});
