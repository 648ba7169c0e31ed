/*
 * Runs the controller's steps against a mocked repository and a mocked device location, while
 * unconfirmed steps go through the real store into in-memory storage. Each call of `start` builds
 * a new container, so what a second start knows of the first can come only from that storage.
 * Mocks and storage are renewed before each test. The cases cover completion with clear and
 * unclear answers, the lock that admits one step at a time, and the arrival form that looks for
 * its own result after a failure.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { authProvider } from '#features/auth/providers.ts';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { SecureUnconfirmedStepStore } from '../../data/worker/secure-unconfirmed-step-store.ts';
import { unconfirmedStepStoreProvider } from '../../domain/unconfirmed-steps.ts';
import {
  type WorkerOrderRepository,
  workerOrderRepositoryProvider,
} from '../../domain/worker-order-repository.ts';
import { OrderMovedOnException, workerFulfillmentProvider } from './worker-fulfillment-controller.ts';

/**
 * Only the calls that these tests reach exist here. The cast below hides that from the type
 * checker, so a test of `startService`, for example, has to add its mock first.
 */
const orders = {
  get: vi.fn<WorkerOrderRepository['get']>(),
  transition: vi.fn<WorkerOrderRepository['transition']>(),
  confirmArrival: vi.fn<WorkerOrderRepository['confirmArrival']>(),
  completeService: vi.fn<WorkerOrderRepository['completeService']>(),
  submitCompletionLocation: vi.fn<WorkerOrderRepository['submitCompletionLocation']>(),
};
const locate = vi.fn<DeviceLocationService['getCurrentObservationGcj02']>();
let storage = memorySecureStorage();

/** A start of the app. What an earlier one has stored is still there. */
function start() {
  const container = new Container([
    override(authProvider, {
      status: 'authenticated',
      session: { accountId: 'shen', cancellationBlocked: false, cancellationRevoked: false },
      isBusy: false,
    }),
    override(workerOrderRepositoryProvider, orders as unknown as WorkerOrderRepository),
    override(deviceLocationServiceProvider, {
      getCurrentObservationGcj02: locate,
    } as unknown as DeviceLocationService),
    override(unconfirmedStepStoreProvider, new SecureUnconfirmedStepStore(storage)),
  ]);
  // The listener stays for the whole test. Once its ref is no longer alive, the controller returns
  // undefined and swallows errors, which would blur what is expected here.
  container.listen(workerFulfillmentProvider('order-1'), () => {});
  return container.notifier(workerFulfillmentProvider('order-1'));
}

const noConnection = new ApiConnectionException();
/**
 * A known outcome: a completion forgets its stored step and passes this error on. As a conflict it
 * still makes the arrival form look for its result.
 */
const refusal = new ApiException(409, { code: 'STATE_CHANGED', message: '无法完成', requestId: '' });
/**
 * Leaves the outcome as open as a lost connection does, so the order is read back.
 */
const overload = new ApiException(503, { code: 'BUSY', message: '系统繁忙', requestId: '' });
const inService = sampleOrder({ status: 'IN_SERVICE' });
const completed = sampleOrder({ status: 'COMPLETED' });

beforeEach(() => {
  vi.resetAllMocks();
  storage = memorySecureStorage();
  // Has to follow the reset, which would wipe it. A completion then carries SERVICE_DISABLED in
  // place of a position.
  locate.mockRejectedValue(new DeviceLocationException('LOCATION_SERVICE_DISABLED', ''));
  orders.submitCompletionLocation.mockResolvedValue(undefined);
});

// Columns: the test's name, the answer to the completion, what reading back gives, and the error
// text, where undefined means success. In the fourth row IN_SERVICE equals the status before the
// step, so the retry text is thrown; CANCELLED in the fifth is no later visit status and can't be
// repeated.
test.each([
  ['a refusal is told as it is', refusal, inService, '无法完成'],
  ['a lost answer whose step was taken is a success', noConnection, completed, undefined],
  ['a failed server may have taken it too', overload, completed, undefined],
  ['an order that still waits can be completed again', noConnection, inService, '订单仍在服务中，请重试'],
  [
    'an order that has gone another way is no longer completed',
    noConnection,
    sampleOrder({ status: 'CANCELLED' }),
    '订单状态已更新，请按最新状态操作',
  ],
  ['without any answer nobody knows', noConnection, noConnection, '服务完成结果暂未确认，请刷新订单后再操作'],
])('%s', async (_, answer, readBack, expected) => {
  orders.completeService.mockRejectedValue(answer);
  if (readBack instanceof Error) orders.get.mockRejectedValue(readBack);
  else orders.get.mockResolvedValue(readBack);
  const outcome = await start()
    .transition('complete')
    .catch((error) => error.message);
  expect(outcome).toBe(expected ?? completed);
  // Where a service ended is told once, and only if it ended.
  await expect
    .poll(() => orders.submitCompletionLocation.mock.calls)
    .toEqual(expected ? [] : [['order-1', { locationUnavailableReason: 'SERVICE_DISABLED' }]]);
});

test('an unclear completion is read back before it is sent again, also after the app was killed', async () => {
  orders.completeService.mockRejectedValue(noConnection);
  orders.get.mockRejectedValueOnce(noConnection).mockResolvedValue(completed);
  await expect(start().transition('complete')).rejects.toThrow('暂未确认');

  // The first start couldn't read back, so "order-1 complete" stayed stored. This one finds it,
  // reads COMPLETED and returns that order without sending.
  expect(await start().transition('complete')).toBe(completed);
  expect(orders.completeService).toHaveBeenCalledTimes(1);

  // All is known by now: the next one is sent at once.
  orders.get.mockClear();
  orders.completeService.mockResolvedValue(completed);
  await start().transition('complete');
  expect(orders.get).not.toHaveBeenCalled();
});

test('an order takes one step at a time', async () => {
  const answer = pendingAnswer<typeof inService>();
  orders.transition.mockReturnValue(answer.promise);
  const controller = start();
  const departure = controller.transition('depart');
  // True without any await, because the state is set before the first asynchronous step. A second
  // tap in the same moment is therefore turned away too.
  expect(controller.state).toBe(true);
  expect(await controller.transition('end-fulfillment')).toBeUndefined();
  answer.resolve(inService);
  expect(await departure).toBe(inService);
  expect(controller.state).toBe(false);
  expect(orders.transition.mock.calls).toEqual([['order-1', 'depart']]);
});

test('a form whose answer got lost counts if it arrived, at the latest when it is sent again', async () => {
  const arrived = sampleOrder({ status: 'ARRIVED' });
  orders.confirmArrival.mockRejectedValueOnce(noConnection).mockRejectedValue(refusal);
  orders.get.mockRejectedValueOnce(noConnection).mockResolvedValue(arrived);
  const visit = start();
  await expect(visit.confirmArrival(['door.jpg'], '')).rejects.toBe(noConnection);
  // The conflict triggers the search: ARRIVED comes after EN_ROUTE, so the earlier form must have
  // counted.
  expect(await visit.confirmArrival(['door.jpg'], '')).toBe(arrived);

  // Still EN_ROUTE means that nothing arrived, so the refusal itself is thrown. CANCELLED below
  // replaces it with the exception for orders that have moved on.
  orders.get.mockResolvedValue(sampleOrder({ status: 'EN_ROUTE' }));
  await expect(visit.confirmArrival(['door.jpg'], '')).rejects.toBe(refusal);
  orders.get.mockResolvedValue(sampleOrder({ status: 'CANCELLED' }));
  await expect(visit.confirmArrival(['door.jpg'], '')).rejects.toBeInstanceOf(OrderMovedOnException);
});
