import { expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { Container } from '#runtime/providers/index.ts';
import { forgetOwnVisitSteps, ownVisitStepsProvider, travelledOrder } from './own-visit-steps.ts';

vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});

const at = (time: string) => new Date(`2027-01-02T${time}:00Z`);
const order = (id: string, status = 'EN_ROUTE') => ({
  ...sampleOrder({ id, status }),
  departedAt: at('09:00'),
});
/** After a start of the app. */
const travelled = async (...orders: ReturnType<typeof order>[]) => {
  const found = travelledOrder(await new Container().outcome(ownVisitStepsProvider), orders);
  return found && [found.order.id, found.isDoubtful];
};
const tap = (id: string, status?: string) =>
  new Container().notifier(ownVisitStepsProvider).note(order(id, status));

test('technicians travel with the phone on which they tapped the last step, and maybe with one on which they have signed in since', async () => {
  const clock = vi.spyOn(ServerClock.instance, 'now');
  clock.mockReturnValue(at('08:00'));
  expect(await travelled(order('a'))).toBeUndefined();
  clock.mockReturnValue(at('10:00'));
  expect(await travelled(order('a'))).toBeUndefined();
  await forgetOwnVisitSteps();
  expect(await travelled(order('a'))).toEqual(['a', true]);
  await tap('a');
  expect(await travelled(order('a'))).toEqual(['a', false]);
});

test('of several customers the one sees the way for whom something was tapped last', async () => {
  await tap('a');
  await tap('b');
  expect(await travelled(order('a'), order('b'))).toEqual(['b', false]);
  await tap('a', 'ARRIVED');
  expect(await travelled(order('b'), order('a', 'ARRIVED'))).toEqual(['a', false]);
  expect(await travelled(order('b'), order('a', 'IN_SERVICE'))).toEqual(['b', false]);
  expect(await travelled({ ...order('b'), fulfillmentEndedAt: at('09:30') })).toBeUndefined();
});
