import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Activity } from '#runtime/providers/activity.ts';
import { asyncProvider, Container } from '#runtime/providers/index.ts';
import { retained } from './retained.ts';

const load = vi.fn(async () => 'data');
const pageData = asyncProvider('pageData', (ref) => retained(ref, load()));
let container: Container;

beforeEach(() => {
  vi.useFakeTimers();
  load.mockClear();
  container = new Container();
});
afterEach(() => {
  container.dispose();
  vi.useRealTimers();
});

/** A page that shows the data. */
function open() {
  const activity = new Activity(true);
  const view = container.view(pageData, activity);
  view.value();
  const close = view.subscribe(() => {});
  return { close, cover: () => activity.show(false), uncover: () => activity.show(true) };
}
async function wait(milliseconds: number) {
  await vi.advanceTimersByTimeAsync(milliseconds);
  container.flush();
}

test('a page that is opened again within five minutes finds its data, later it loads from scratch', async () => {
  const first = open();
  await wait(0);
  first.close();
  await wait(299_000);
  const second = open();
  expect(container.read(pageData).value).toBe('data');
  await wait(600_000);
  second.close();
  expect(load).toHaveBeenCalledOnce();

  await wait(301_000);
  await vi.waitFor(() => expect(container.exists(pageData)).toBe(false));
  open();
  expect(container.read(pageData).value).toBeUndefined();
});

test('a page that was covered gets fresh data behind the old when it shows again', async () => {
  const page = open();
  await wait(0);
  page.cover();
  await wait(600_000);
  expect(load).toHaveBeenCalledOnce();
  page.uncover();
  await wait(100);
  expect(load).toHaveBeenCalledTimes(2);
  expect(container.read(pageData).value).toBe('data');
});

test('a page that opens in the place of a covered one that has gone loads anew as well', async () => {
  const covered = open();
  await wait(0);
  covered.cover();
  covered.close();
  open();
  await wait(100);
  expect(load).toHaveBeenCalledTimes(2);
});

test('a page that is left while it loads again keeps what it had, one that never loaded starts anew', async () => {
  const answers = [pendingAnswer<string>(), pendingAnswer<string>(), pendingAnswer<string>()] as const;
  let tries = 0;
  const slowData = asyncProvider('slowData', (ref) => retained(ref, answers[tries++]?.promise ?? load()));
  const open = () => container.listen(slowData, () => {});
  const leaveFirst = open();
  answers[0].reject(new Error('offline'));
  await wait(0);
  leaveFirst();
  await vi.waitFor(() => expect(container.exists(slowData)).toBe(false));

  const leave = open();
  answers[1].resolve('data');
  await wait(0);
  container.invalidate(slowData);
  container.flush();
  const forgotten = asyncProvider('forgotten', load);
  container.listen(forgotten, () => {})();
  leave();
  await wait(200_000);
  await vi.waitFor(() => expect(container.exists(forgotten)).toBe(false));
  open();
  expect(container.read(slowData)).toMatchObject({ value: 'data' });
});

test('whoever comes back after a reload that failed for good has it loaded once more', async () => {
  const keptData = asyncProvider('keptData', (ref) => retained(ref, load()));
  const leave = container.listen(keptData, () => {});
  await wait(0);
  load.mockRejectedValueOnce(new TypeError());
  container.invalidate(keptData);
  container.flush();
  await wait(0);
  expect(container.read(keptData)).toMatchObject({ value: 'data', hasError: true });
  leave();
  load.mockResolvedValueOnce('new data');
  container.listen(keptData, () => {});
  await wait(0);
  await expect(container.outcome(keptData)).resolves.toBe('new data');
});

test('whoever leaves a page that hangs and opens it again has it asked for anew', async () => {
  load.mockReturnValueOnce(new Promise(() => {}));
  container.listen(pageData, () => {})();
  await vi.waitFor(() => expect(container.exists(pageData)).toBe(false));
  container.listen(pageData, () => {});
  await wait(0);
  expect(container.read(pageData).value).toBe('data');
});
