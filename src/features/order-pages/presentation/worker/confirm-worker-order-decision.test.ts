/*
 * Plays through an acceptance whose request fails after the order's page has closed, and expects
 * the general notice instead of the server's own message.
 */
import { expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { navigatorProvider } from '#runtime/navigation/index.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { confirmWorkerOrderDecision } from './confirm-worker-order-decision.ts';

test('a technician who has left the order hears that they may not have it', async () => {
  // Stays unsettled until the test rejects it, which leaves time to close the page while the
  // request is under way.
  const answer = pendingAnswer<never>();
  const transition = vi.fn(() => answer.promise);
  const repository = { transition, get: () => answer.promise };
  const providers = new Container([override(workerOrderRepositoryProvider, repository as never)]);
  const navigator = providers.notifier(navigatorProvider);
  void navigator.push('order');
  // Has to be kept before the decision starts, since the dialog then takes the top.
  const order = navigator.top;
  const decision = confirmWorkerOrderDecision({ navigator, providers }, 'order-1', 'accept');
  // The dialog is on top now, and closing it with true is the technician's yes.
  navigator.top.close(true);
  // The request goes out some microtasks after the dialog's answer. Closing the page earlier would
  // end the decision before anything was sent.
  await vi.waitFor(() => expect(transition).toHaveBeenCalledOnce());
  order.close();
  answer.reject(new ApiException(422, { code: 'NOT_YOURS', message: '不能接单', requestId: '' }));
  expect(await decision).toBeUndefined();
  expect(shownToast.get()?.message).toBe('订单操作可能未成功，请返回订单查看');
});
