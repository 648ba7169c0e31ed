// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { workerOrderRepositoryProvider } from '#features/orders/domain/worker-order-repository.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { useWorkerOrderDecision } from './use-worker-order-decision.ts';

/**
 * One promise stands for the backend's answer and is settled by hand, after the technician has
 * moved or stayed.
 */
type Answer = ReturnType<typeof pendingAnswer<FulfillmentOrderModel>>;

const onAccepted = vi.fn();
function Order() {
  const { run } = useWorkerOrderDecision('order-1', { onAccepted });
  return (
    <button type="button" onClick={() => void run('accept')}>
      接单
    </button>
  );
}

const accept = ({ resolve }: Answer) => resolve(sampleOrder({ status: 'ACCEPTED' }));
/**
 * An answer from the backend with a text of its own, which is shown as it is if the technician is
 * still on the order.
 */
const refuse = ({ reject }: Answer) =>
  reject(new ApiException(422, { code: 'NOT_YOURS', message: '不能接单', requestId: '' }));
const stay = () => {};
const goOn = (routes: RouteStack) => void routes.push('a chat');
/**
 * Closes the order itself, as the question above it has been answered by then.
 */
const leave = (routes: RouteStack) => void routes.top.close();

// The last two columns are the toast and the calls of `onAccepted`. Success is told wherever the
// technician is, but leads on only if they stayed. The same refusal reads differently once they
// have left: the text then sends them back to the order.
test.each([
  ['stays', stay, accept, '接单成功', 1],
  ['has gone on to a chat', goOn, accept, '接单成功', 0],
  ['stays', stay, refuse, '不能接单', 0],
  ['has left', leave, refuse, '订单操作可能未成功，请返回订单查看', 0],
])('a technician who %s when the answer comes learns of it', async (_, during, end, told, ledOn) => {
  const answer: Answer = pendingAnswer();
  // Both calls share the promise, so whatever reads the order also waits for, and gets, the same
  // outcome.
  const repository = { transition: () => answer.promise, get: () => answer.promise };
  const providers = new Container([override(workerOrderRepositoryProvider, repository as never)]);
  const routes = providers.notifier(routeStackProvider);
  // The mock and the toast outlive a row; a call or text left by the one before would spoil the
  // checks below.
  onAccepted.mockClear();
  CorvaneToast.dismiss();
  const root = await showPages(providers);
  await act(async () => void routes.push(<Order />));
  await act(async () => document.querySelector('button')?.click());
  // Agrees to the question, which sends the request. It must come before `during`, or the question
  // would be the top route that `leave` closes.
  await act(async () => void routes.top.close(true));
  await act(async () => during(routes));
  await act(async () => end(answer));
  await vi.waitFor(() => expect(shownToast.get()?.message).toBe(told));
  expect(onAccepted).toHaveBeenCalledTimes(ledOn);
  act(() => root.unmount());
});
