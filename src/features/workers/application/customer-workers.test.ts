/*
 * Checks two rules of the technician providers against a backend reduced to the method each test
 * needs: how free times are grouped by day, and which failures are tried again. `open` puts that
 * backend into a container of its own, so nothing loaded in one test reaches another.
 */
import { expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { bookingSlotsByDateProvider, customerWorkerDetailProvider } from './customer-workers.ts';

const open = (repository: Partial<SignedIn<CustomerWorkersApi>>) =>
  new Container([override(customerWorkerRepositoryProvider, repository as SignedIn<CustomerWorkersApi>)]);
const visit = { serviceItemId: 'head', addressId: 'home', quantity: 1 };

test('free times stand under their days, in the order in which they came', async () => {
  // Months count from zero, so 2 is March.
  const slot = (day: number, startTime: string) => ({ date: new Date(2025, 2, day), startTime });
  const container = open({
    listAvailableSlots: async () => [slot(7, '09:00'), slot(8, '10:00'), slot(7, '14:00')],
  });
  const slots = await container.outcome(bookingSlotsByDateProvider({ ...visit, workerNo: 'W1' }));
  // The 14:00 came after the 8th but joins the 7th, which keeps its first position.
  expect([...slots]).toEqual([
    ['2025-03-07', ['09:00', '14:00']],
    ['2025-03-08', ['10:00']],
  ]);
});

test('a technician who isn’t available stays so, until somebody asks again', async () => {
  vi.useFakeTimers();
  const refusal = new ApiException(409, {
    code: 'CUSTOMER_WORKER_NOT_AVAILABLE',
    message: '该技师暂不服务你所在的城市',
    requestId: '',
  });
  const get = vi.fn().mockRejectedValue(refusal);
  const container = open({ get });
  // A listener keeps the provider in use, so a retry would have its chance during the minute that
  // follows.
  container.listen(customerWorkerDetailProvider({ workerNo: 'W1' }), () => {});
  await vi.advanceTimersByTimeAsync(60_000);
  expect(get).toHaveBeenCalledTimes(1);
  get.mockRejectedValue(new Error('offline'));
  container.invalidate(customerWorkerDetailProvider({ workerNo: 'W1' }));
  await vi.advanceTimersByTimeAsync(60_000);
  // One refused request, then eleven in the next minute: the one after `invalidate` and ten
  // retries, since an ordinary error does get them.
  expect(get).toHaveBeenCalledTimes(12);
  vi.useRealTimers();
});
