import { expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { Container } from '#runtime/providers/index.ts';
import { forgetOwnVisitStep, isTravelledWith, ownVisitStepProvider } from './own-visit-step.ts';

vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});

test('technicians travel with the phone on which they set off, or have signed in on the way', async () => {
  const clock = vi.spyOn(ServerClock.instance, 'now');
  const at = (time: string) => new Date(`2027-01-02T${time}:00Z`);
  const order = { ...sampleOrder({ status: 'EN_ROUTE' }), departedAt: at('09:00') };
  /** After a start of the app. */
  const isHere = async () => isTravelledWith(await new Container().outcome(ownVisitStepProvider), order);

  clock.mockReturnValue(at('08:00'));
  expect(await isHere()).toBe(false);
  clock.mockReturnValue(at('10:00'));
  expect(await isHere()).toBe(false);
  await forgetOwnVisitStep();
  expect(await isHere()).toBe(true);

  await new Container().notifier(ownVisitStepProvider).note({ ...order, id: 'another' });
  expect(await isHere()).toBe(false);
  await new Container().notifier(ownVisitStepProvider).note(order);
  expect(await isHere()).toBe(true);
});
