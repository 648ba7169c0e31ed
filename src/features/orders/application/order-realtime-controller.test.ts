/*
 * Checks what listeners of the technician's realtime provider receive, using a fake connection
 * whose `changes` and `ready` the tests emit by hand. Each test starts signed in and with one
 * listener, so the provider has already connected and published its first state, sequence 0,
 * before the test body runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { type WorkerOrderAlert, workerOrderAlertProvider } from '#core/alerts/worker-order-alert.ts';
import { type AuthState, authProvider } from '#features/auth/providers.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { workerOrderRealtimeRepositoryProvider } from '../domain/order-realtime-repository.ts';
import { type OrderRealtimeState, workerOrderRealtimeProvider } from './order-realtime-controller.ts';

const signedIn: AuthState = {
  status: 'authenticated',
  session: { accountId: 'shen', cancellationBlocked: false, cancellationRevoked: false },
  isBusy: false,
};
const accepted: OrderRealtimeChangeModel = {
  changeType: 'STATUS',
  eventId: 'event-1',
  occurredAt: new Date(),
  orderId: 'order-1',
  status: 'ACCEPTED',
};

const connection = {
  changes: new Broadcast<OrderRealtimeChangeModel>(),
  ready: new Broadcast(),
  connect: vi.fn(),
  disconnect: vi.fn(),
  serverTimeMs: 5,
  confirmWorkerAlert: vi.fn(),
};
const post = vi.fn(async () => true);

let container: Container;
let updates: OrderRealtimeState[];
let leave: () => void;
beforeEach(() => {
  vi.clearAllMocks();
  updates = [];
  container = new Container([
    override(authProvider, signedIn),
    override(workerOrderRealtimeRepositoryProvider, connection),
    override(workerOrderAlertProvider, { post } as unknown as WorkerOrderAlert),
  ]);
  // The final `true` also delivers the current state, which is why `updates` begins with the one
  // from `build`.
  leave = container.listen(workerOrderRealtimeProvider, (state) => updates.push(state), true);
});
afterEach(() => container.dispose());

test('every update is published, also two alike, for as long as somebody listens', async () => {
  connection.ready.emit();
  connection.ready.emit();
  connection.changes.emit(accepted);
  // The first entry comes from `build`, the next two from `ready`, the last from the change. The
  // growing sequence is all that tells the first three apart.
  expect(updates).toEqual([
    { reconnected: true, sequence: 0 },
    { reconnected: true, sequence: 1 },
    { reconnected: true, sequence: 2 },
    { reconnected: false, change: accepted, sequence: 3 },
  ]);
  expect(connection.connect).toHaveBeenCalledOnce();
  leave();
  // Letting go of the last listener doesn't disconnect at once, so the test has to wait for it.
  await vi.waitFor(() => expect(connection.disconnect).toHaveBeenCalledOnce());
});

test('the server hears of an alert that was shown, unless the technician has left meanwhile', async () => {
  connection.changes.emit(accepted);
  await vi.waitFor(() => expect(connection.confirmWorkerAlert).toHaveBeenCalledWith('event-1'));
  expect(post).toHaveBeenCalledWith(accepted, 5);

  connection.changes.emit({ ...accepted, eventId: 'event-2' });
  // The container goes while `post` is still pending. Its answer then finds the provider no longer
  // alive, so event-2 stays unconfirmed and the single call is that for event-1.
  container.dispose();
  await new Promise((resolve) => setTimeout(resolve));
  expect(connection.confirmWorkerAlert).toHaveBeenCalledOnce();
});

test('who returns to the app has everything loaded again, with or without a connection', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // `build` has connected already, so this failure hits the attempt made by `resume`. The error is
  // caught and logged, and the update is published all the same.
  connection.connect.mockImplementationOnce(() => {
    throw new Error('Nobody is signed in');
  });
  container.notifier(workerOrderRealtimeProvider).resume();
  expect(updates.at(-1)).toEqual({ reconnected: true, sequence: 1 });
  warn.mockRestore();
});
