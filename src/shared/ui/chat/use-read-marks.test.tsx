// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { NavigationView } from '#runtime/navigation/index.ts';
import { Container, ProviderScope } from '#runtime/providers/index.ts';
import { useReadMarks } from './use-read-marks.ts';

const markRead = vi.fn<(through: number) => Promise<unknown>>();
let see: (sequences: readonly number[]) => void;
function Chat() {
  see = useReadMarks(markRead);
  return null;
}

test('a mark that fails is tried again after a pause, however much is scrolled meanwhile', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.useFakeTimers();
  markRead.mockRejectedValue(new Error('No network'));
  const container = new Container();
  const root = createRoot(document.body);
  await act(async () =>
    root.render(
      <ProviderScope container={container}>
        <NavigationView root={<Chat />} />
      </ProviderScope>,
    ),
  );
  for (let sequence = 1; sequence < 60; sequence += 1) {
    await act(async () => see([sequence]));
    await act(() => vi.advanceTimersByTimeAsync(100));
  }
  expect(markRead.mock.calls).toEqual([[1], [30]]);
  markRead.mockResolvedValue(undefined);
  await act(() => vi.advanceTimersByTimeAsync(3000));
  await act(async () => see([60]));
  expect(markRead.mock.calls.slice(2)).toEqual([[59], [60]]);
  act(() => root.unmount());
  container.dispose();
  vi.useRealTimers();
});
