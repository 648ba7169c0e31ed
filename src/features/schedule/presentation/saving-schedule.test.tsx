// @vitest-environment happy-dom
import { act, type ReactNode } from 'react';
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { ScheduleIntervalDto, WeeklyScheduleDayDto } from '#api/worker-schedule-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { type RouteStack, routeStackProvider } from '#runtime/navigation/index.ts';
import { buttonOf, press, showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container, override } from '#runtime/providers/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { workerScheduleProvider } from '../application/worker-schedule.ts';
import { WorkerSchedulePage } from './worker-schedule-page.tsx';
import { WorkerServiceItemsPage } from './worker-service-items-page.tsx';

/**
 * One mock stands behind all three updates, so the same tests can serve both pages. It is typed
 * `never` because no test lets a save succeed: it stays pending or is rejected.
 */
const save = vi.fn<(what?: unknown) => Promise<never>>();
/**
 * `getSchedules` reads these three when it is called. A test that assigns them and then refreshes
 * the provider sees what a changed backend would answer.
 */
let daysOfWeek: readonly number[];
let booked: readonly ScheduleIntervalDto[];
let weeklyTemplate: readonly WeeklyScheduleDayDto[];
const repository = {
  getSchedules: async () => ({
    weeklyTemplate,
    days: daysOfWeek.map((dayOfWeek) => ({
      date: `2027-03-0${dayOfWeek}`,
      dayOfWeek,
      source: 'REST',
      intervals: [],
      bookedIntervals: booked,
    })),
  }),
  getServiceItems: async () => [
    { id: 'head', name: '头部舒压', durationMinutes: 60, priceCents: 100, selected: true },
  ],
  updateDate: save,
  updateWeekly: save,
  updateServiceItems: save,
};
let root: Root;
let container: Container;
let navigator: RouteStack;

beforeEach(async () => {
  // The mock is shared by all tests, so its calls and its answer have to be cleared before each
  // one.
  save.mockReset();
  daysOfWeek = [1, 2];
  booked = [];
  weeklyTemplate = [];
  CorvaneToast.dismiss();
  // `as never` gets the partial repository past the type check: it has only the methods listed
  // above.
  container = new Container([override(workerScheduleRepositoryProvider, repository as never)]);
  navigator = container.notifier(routeStackProvider);
  root = await showPages(container);
});
afterEach(() => act(() => root.unmount()));

/**
 * `void` drops the promise of the pushed page, so `act` doesn't wait for that page to be closed.
 */
const open = (page: ReactNode) => act(async () => void navigator.push(page));

// The label is both the name of the group and the button that saves on that page.
describe.each<[string, ReactNode]>([
  ['保存设置', <WorkerSchedulePage key="schedule" />],
  ['保存服务项目', <WorkerServiceItemsPage key="services" />],
])('%s', (label, page) => {
  test('waits for what was sent before the page was left and opened again', async () => {
    // A promise that never settles keeps the save under way while the page is left and opened
    // again. The new page must find its button disabled, so that state can't live in the page
    // itself.
    save.mockReturnValue(new Promise(() => {}));
    await open(page);
    await press(label);
    expect(save).toHaveBeenCalledOnce();
    await act(async () => navigator.popToFirst());
    await open(page);
    expect(buttonOf(label)?.disabled).toBe(true);
  });

  test('tells nobody that it failed while that isn’t known', async () => {
    // After a lost connection nobody knows whether the backend has saved, so the message must not
    // claim a failure.
    save.mockRejectedValue(new ApiConnectionException('请求超时，请稍后重试'));
    await open(page);
    await press(label);
    expect(shownToast.get()?.message).toBe('暂未确认是否成功，请稍后重试');
  });

  test('tells those who have left it that it may have failed', async () => {
    const answer = pendingAnswer<never>();
    // Only the first save waits for the test to reject it; further ones would fail at once.
    save.mockReturnValueOnce(answer.promise).mockRejectedValue(new ApiConnectionException());
    await open(page);
    await press(label);
    await act(async () => navigator.popToFirst());
    // The rejection comes after the page is gone, so the toast has to come from something that
    // outlives it.
    await act(async () => answer.reject(new ApiConnectionException()));
    // Only the ending is compared, as the test runs for both pages.
    expect(shownToast.get()?.message).toMatch(/可能未保存，请返回查看$/);
  });
});

test('what was touched on a day and not saved is gone without a word once another one shows', async () => {
  await open(<WorkerSchedulePage />);
  const isAllDay = () => buttonOf('全天接单')?.getAttribute('aria-pressed');
  await press('全天接单');
  expect(isAllDay()).toBe('true');
  // Goes to Tuesday and back to Monday. Both days are `REST`, so `false` on return shows that the
  // draft was dropped.
  for (const day of ['周二3.2', '周一3.1']) await press(day);
  expect([isAllDay(), shownToast.get()]).toEqual(['false', undefined]);
});

test('a visit that is booked meanwhile shows, and takes nothing from what is being set', async () => {
  const labels = () =>
    [...document.querySelectorAll('[data-testid^=workerScheduleTimeSlot]')].map((slot) =>
      slot.getAttribute('aria-label'),
    );

  booked = [{ startTime: '10:00', endTime: '11:00' }];
  await open(<WorkerSchedulePage />);
  expect(labels()).toContain('10:00，已预约');

  await press('12:00');
  // The new answer replaces the booking at 10:00 by one at 15:00. 10:00 turns to rest, since the
  // day has no hours of its own, while the tapped 12:00 stays open.
  booked = [{ startTime: '15:00', endTime: '16:00' }];
  await act(async () => void (await container.refresh(workerScheduleProvider)));
  expect(labels()).toEqual(expect.arrayContaining(['10:00，休息', '12:00，可接单', '15:00，已预约']));
});

test('whoever has touched a day that is over by now saves the one that they see', async () => {
  save.mockReturnValue(new Promise(() => {}));
  await open(<WorkerSchedulePage />);
  await press('全天接单');
  // Monday drops out of the days, so Tuesday is the first one left and its date must be sent.
  daysOfWeek = [2, 3];
  await act(async () => void (await container.refresh(workerScheduleProvider)));
  await press('保存设置');
  expect(save.mock.lastCall?.[0]).toBe('2027-03-02');
});

// The hours of the other phone arrive either while the sheet is still open or after it was
// confirmed. Both orders must save the same Monday.
test.each(['before', 'after'])(
  'hours that are added to a day join those of another phone that arrive %s it',
  async (arrival) => {
    save.mockReturnValue(new Promise(() => {}));
    await open(<WorkerSchedulePage />);
    await press('每周模板');
    await press('添加');
    const morning = { startTime: '07:00', endTime: '08:00' };
    weeklyTemplate = [{ dayOfWeek: 1, intervals: [morning] }];
    if (arrival === 'after') await press('确认时间段');
    await act(async () => void (await container.refresh(workerScheduleProvider)));
    if (arrival === 'before') await press('确认时间段');
    await press('保存每周模板');
    // These are the hours with which the picker opens, confirmed without turning a wheel. They
    // come second because `weekWith` sorts by start.
    const added = { startTime: '09:00', endTime: '18:00' };
    expect(save.mock.lastCall?.[0]).toContainEqual({ dayOfWeek: 1, intervals: [morning, added] });
  },
);
