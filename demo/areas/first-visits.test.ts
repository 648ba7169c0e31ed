import { expect, test } from 'vitest';
import { WorkerOrdersApi } from '#api/worker-orders-api.ts';
import { openWorld } from '../testing/open-world.ts';
import { technicianNumbered } from '../world/technicians.ts';
import { timetable } from './timetable.ts';

test('somebody books a technician who has just begun, once', async () => {
  const { demo, endpoint, signIn } = await openWorld();
  const token = await signIn(technicianNumbered('JS1009') ?? { phone: '' });
  const api = endpoint(WorkerOrdersApi);
  const waiting = async () => {
    const { pendingOrderCount } = await api.getWorkbenchSummary(token);
    demo.control.passTime(20_000);
    demo.use(timetable).actions.catchUp();
    return pendingOrderCount;
  };
  expect([await waiting(), await waiting(), await waiting()]).toEqual([0, 1, 1]);
  await demo.close();
});
