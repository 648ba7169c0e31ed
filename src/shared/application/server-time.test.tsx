// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import { Container, ListenerActivity, ProviderScope, useValue } from '#runtime/providers/index.ts';
import { serverTimeProvider } from './server-time.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2027-01-01T12:00:00.300Z') }));
afterEach(() => void vi.useRealTimers());

const Second = () => useValue(serverTimeProvider).getSeconds();

test('all who watch share one timer, which turns with the seconds of the backend', async () => {
  const container = new Container();
  const seen: string[] = [];
  const stop = container.listen(serverTimeProvider, (now) => seen.push(now.toISOString().slice(17, 23)));
  const stopOther = container.listen(serverTimeProvider, () => {});
  await vi.advanceTimersByTimeAsync(2000);
  expect(vi.getTimerCount()).toBe(1);
  ServerClock.instance.synchronize(new Date('2027-01-01T11:59:50.500Z'), 0);
  await vi.advanceTimersByTimeAsync(500);
  expect(seen).toEqual(['01.000', '02.000', '50.500', '51.000']);

  stop();
  stopOther();
  await vi.advanceTimersByTimeAsync(1000);
  expect(vi.getTimerCount()).toBe(0);
});

test('the timer rests while a page covers whoever watches', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const container = new Container();
  const root = createRoot(document.createElement('div'));
  const show = (active: boolean) =>
    act(async () =>
      root.render(
        <ProviderScope container={container}>
          <ListenerActivity active={active}>
            <Second />
          </ListenerActivity>
        </ProviderScope>,
      ),
    );

  await show(true);
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(vi.getTimerCount()).toBe(1);
  await show(false);
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(vi.getTimerCount()).toBe(0);
  await show(true);
  expect(vi.getTimerCount()).toBe(1);
  act(() => root.unmount());
});
