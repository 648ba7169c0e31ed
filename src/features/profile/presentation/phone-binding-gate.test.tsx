// @vitest-environment happy-dom
import { act } from 'react';
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiException } from '#api/client/errors.ts';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { usePhoneBindingGate } from './phone-binding-gate.ts';

/**
 * Stands in for the one repository method that the gate calls. Tests queue its answers in the
 * order in which the gate will ask.
 */
const getBindings = vi.fn<() => Promise<{ phone?: string }>>();
let root: Root;
let routes: RouteStack;
/**
 * Set anew at each render of `Composer`, since a hook can only be called inside a component; tests
 * then call the gate from outside.
 */
let gate: ReturnType<typeof usePhoneBindingGate>;

function Composer() {
  gate = usePhoneBindingGate();
  return null;
}

beforeEach(async () => {
  // A reset also drops answers queued with `mockResolvedValueOnce`, so leftovers of one test can't
  // reach the next.
  getBindings.mockReset();
  const container = new Container([override(accountProfileRepositoryProvider, { getBindings } as never)]);
  routes = container.notifier(routeStackProvider);
  root = await showPages(container, <Composer />);
});

afterEach(() => act(() => root.unmount()));

/** Begins something, then presses a button of the question that it asks. */
async function ask<T>(begin: () => Promise<T>, button: string) {
  let answer: Promise<T> | undefined;
  await act(async () => {
    answer = begin();
  });
  await press(button);
  // The promise is wrapped in an object because an async function waits for a promise that it
  // returns. Unwrapped, `ask` would wait for the gate, which waits for the binding page to close,
  // and the test would never get to close it.
  return { answer: answer as Promise<T> };
}

const refusal = (code: string) => new ApiException(403, { code, message: '需要手机号', requestId: 'r1' });

test('who binds a number on the way may go on; who leaves the page without one may not', async () => {
  for (const phone of ['138****0001', undefined]) {
    // The first answer is blank and counts as no phone after trimming, so the question appears.
    // The second is read once the binding page has closed, and decides the result.
    getBindings.mockResolvedValueOnce({ phone: ' ' }).mockResolvedValueOnce({ phone });
    const { answer } = await ask(() => gate.ensurePhoneBoundForAction(), '去绑定');
    expect(routes.routes).toHaveLength(2);
    await act(async () => routes.top.close());
    expect(await answer).toBe(phone !== undefined);
  }
  // Two rounds, each asking before and after the binding page, make four calls.
  expect(getBindings).toHaveBeenCalledTimes(4);
});

test('whoever has gone on to another page meanwhile is asked nothing there', async () => {
  const bindings = pendingAnswer<{ phone?: string }>();
  getBindings.mockReturnValueOnce(bindings.promise);
  const answer = gate.ensurePhoneBoundForAction();
  // `void` keeps `act` from waiting for the promise of the pushed page.
  await act(async () => void routes.push('a chat'));
  await act(async () => bindings.resolve({}));
  expect(await answer).toBe(false);
  expect(routes.routes).toHaveLength(2);
});

test('a refusal for want of a number is explained once, and others are left to the page', async () => {
  expect(await gate.handlePhoneBindingRequired(refusal('FORBIDDEN'))).toBe(false);
  const both = () =>
    Promise.all(
      ['VERIFIED_PHONE_REQUIRED', 'ACCOUNT_BINDING_PHONE_REQUIRED'].map((code) =>
        gate.handlePhoneBindingRequired(refusal(code)),
      ),
    );
  // One press settles both calls. Declining still gives true, which means that the refusal was
  // explained, not that a number was bound.
  const { answer } = await ask(both, '暂不绑定');
  expect(await answer).toEqual([true, true]);
  expect(routes.routes).toHaveLength(1);
});

test('without an answer from the backend the action doesn’t begin, and the person hears why', async () => {
  getBindings.mockRejectedValue(new Error('offline'));
  expect(await gate.ensurePhoneBoundForAction()).toBe(false);
  expect(shownToast.get()?.message).toBe('暂时无法确认手机号绑定状态，请稍后重试');
});
