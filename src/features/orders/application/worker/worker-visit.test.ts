/*
 * Runs the technician's commands against a mocked repository and checks what becomes of a step
 * whose answer is an error. The mocked send fails, `get` or `getServiceIncidentForOrder` tells how
 * things stand by then, and the command ends in a success, the original error or one of its own.
 * The mocks are shared by all tests and reset before each; every `start` makes a new container.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, DroppedRun, override, UnclearOutcome } from '#runtime/providers/index.ts';
import {
  type WorkerOrderRepository,
  workerOrderRepositoryProvider,
} from '../../domain/worker-order-repository.ts';
import { submitEvidence } from './worker-service-incident.ts';
import { confirmArrival, moveOrder, OrderMovedOnException } from './worker-visit.ts';

const orders = {
  get: vi.fn<WorkerOrderRepository['get']>(),
  transition: vi.fn<WorkerOrderRepository['transition']>(),
  confirmArrival: vi.fn<WorkerOrderRepository['confirmArrival']>(),
  completeService: vi.fn<WorkerOrderRepository['completeService']>(),
  submitCompletionLocation: vi.fn<WorkerOrderRepository['submitCompletionLocation']>(),
  submitServiceIncident: vi.fn<WorkerOrderRepository['submitServiceIncident']>(),
  getServiceIncidentForOrder: vi.fn<WorkerOrderRepository['getServiceIncidentForOrder']>(),
};
const locate = vi.fn<DeviceLocationService['getCurrentObservationGcj02']>();

const start = () =>
  new Container([
    override(workerOrderRepositoryProvider, orders as unknown as WorkerOrderRepository),
    override(deviceLocationServiceProvider, {
      getCurrentObservationGcj02: locate,
    } as unknown as DeviceLocationService),
  ]);
const complete = (app: Container) => moveOrder(app, { orderId: 'order-1', action: 'complete' });
const arrive = (app: Container) =>
  confirmArrival(app, { orderId: 'order-1', filePaths: ['door.jpg'], remark: '' });

const noConnection = new ApiConnectionException();
/**
 * A refusal is a definite answer, whereas the lost connection above and the 503 below leave open
 * whether the step was taken.
 */
const refusal = new ApiException(409, { code: 'STATE_CHANGED', message: '无法完成', requestId: '' });
const overload = new ApiException(503, { code: 'BUSY', message: '系统繁忙', requestId: '' });
const inService = sampleOrder({ status: 'IN_SERVICE' });
const completed = sampleOrder({ status: 'COMPLETED' });

beforeEach(() => {
  vi.resetAllMocks();
  // The reset has removed every answer, so the defaults are set anew. With location switched off,
  // a completed service reports `SERVICE_DISABLED` instead of a position.
  locate.mockRejectedValue(new DeviceLocationException('LOCATION_SERVICE_DISABLED', ''));
  orders.submitCompletionLocation.mockResolvedValue(undefined);
});

// Each row holds its name, the error that answers the completion, what reading the order back
// yields, and the expected message. Without a message the step counts as taken.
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
  // An error becomes its message, so one comparison serves both endings. On success it has to be
  // the very order that was read back.
  const outcome = await complete(start()).catch((error) => error.message);
  expect(outcome).toBe(expected ?? completed);
  // Where a service ended is told once, and only if it ended.
  await expect
    .poll(() => orders.submitCompletionLocation.mock.calls)
    .toEqual(expected ? [] : [['order-1', { locationUnavailableReason: 'SERVICE_DISABLED' }]]);
});

test('an unclear completion is read back before it is sent again', async () => {
  orders.completeService.mockRejectedValue(noConnection);
  // The first read fails too, which leaves the first attempt unclear. The second attempt finds the
  // order completed and needs no further send.
  orders.get.mockRejectedValueOnce(noConnection).mockResolvedValue(completed);
  // One container for both attempts, since the second depends on how the first ended.
  const app = start();
  await expect(complete(app)).rejects.toThrow('暂未确认');

  expect(await complete(app)).toBe(completed);
  expect(orders.completeService).toHaveBeenCalledTimes(1);

  // All is known by now: the next one is sent at once.
  orders.completeService.mockClear().mockResolvedValue(completed);
  await complete(app);
  expect(orders.completeService).toHaveBeenCalledOnce();
});

test('an order takes one step at a time', async () => {
  const answer = pendingAnswer<typeof inService>();
  orders.transition.mockReturnValue(answer.promise);
  const app = start();
  const departure = moveOrder(app, { orderId: 'order-1', action: 'depart' });
  // The departure is still unanswered, so the arrival for the same order is dropped rather than
  // queued, and never reaches the repository.
  await expect(arrive(app)).rejects.toThrow(DroppedRun);
  answer.resolve(inService);
  expect(await departure).toBe(inService);
  expect(orders.confirmArrival).not.toHaveBeenCalled();
});

test('a form whose answer got lost counts if it arrived, at the latest when it is sent again', async () => {
  const arrived = sampleOrder({ status: 'ARRIVED' });
  orders.confirmArrival.mockRejectedValue(noConnection);
  // Neither the send nor the first read gets through. When the form is sent again, the read shows
  // `ARRIVED`, and that order is the result without a second `confirmArrival`.
  orders.get.mockRejectedValueOnce(noConnection).mockResolvedValue(arrived);
  const app = start();
  await expect(arrive(app)).rejects.toThrow(UnclearOutcome);
  expect(await arrive(app)).toBe(arrived);
  expect(orders.confirmArrival).toHaveBeenCalledOnce();

  // How a refusal is told depends on the order: while it is still `EN_ROUTE` the refusal itself
  // comes through, but once it is `CANCELLED` the technician learns that the order has moved on.
  orders.confirmArrival.mockRejectedValue(refusal);
  orders.get.mockResolvedValue(sampleOrder({ status: 'EN_ROUTE' }));
  await expect(arrive(app)).rejects.toBe(refusal);
  orders.get.mockResolvedValue(sampleOrder({ status: 'CANCELLED' }));
  await expect(arrive(app)).rejects.toBeInstanceOf(OrderMovedOnException);
});

// A waiting incident has no evidence yet, so the refusal stands. `REJECTED` can only follow
// evidence that arrived, so the incident is returned as a success. A cancelled one no longer takes
// any.
test.each([
  ['WAITING', refusal],
  ['REJECTED', { status: 'REJECTED' }],
  ['CANCELLED', expect.any(OrderMovedOnException)],
])('evidence that is refused for an incident that is %s', async (status, expected) => {
  // The id has to equal `incidentId` below; with another one, each status would end in
  // `OrderMovedOnException`.
  const incident = { id: 'incident-1', status } as OrderServiceIncidentModel;
  orders.submitServiceIncident.mockRejectedValue(refusal);
  orders.getServiceIncidentForOrder.mockResolvedValue(incident);
  const evidence = { orderId: 'order-1', incidentId: 'incident-1', filePaths: ['call.jpg'], description: '' };
  // The caught error is returned as a value, so that errors and the returned incident can be
  // matched alike.
  expect(await submitEvidence(start(), evidence).catch((error) => error)).toMatchObject(expected);
});
