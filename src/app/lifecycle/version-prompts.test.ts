/*
 * Runs the version prompts against two mocks, one for the answer to the check and one for showing
 * the prompt. The number of calls tells whether a version was offered, and a prompt that stays
 * open makes the blocking visible.
 */
import { expect, test, vi } from 'vitest';
import type { AppUpdateType, AppVersionCheckModel } from '#api/app-versions-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { VersionPrompts } from './version-prompts.ts';

const found = (updateType: AppUpdateType, buildNumber: number) =>
  ({ platform: 'ANDROID', updateType, latest: { buildNumber } }) as AppVersionCheckModel;

test('a recommended version is offered once, the next one again, and one that could not be shown too', async () => {
  const check = vi.fn(async () => found('recommended', 120));
  const show = vi.fn(async () => {});
  const prompts = new VersionPrompts({ check, show });
  show.mockRejectedValueOnce(new Error('offline'));
  await expect(prompts.check()).rejects.toThrow('offline');
  await prompts.check();
  await prompts.check();
  // The failed prompt wasn't remembered, so the second check shows build 120 again. The third
  // finds it remembered and shows nothing, which leaves two calls.
  expect(show).toHaveBeenCalledTimes(2);
  check.mockResolvedValue(found('recommended', 121));
  await prompts.check();
  expect(show).toHaveBeenCalledTimes(3);
});

test('while a required version is asked for, nothing else opens, also if it was only recommended before', async () => {
  const check = vi.fn(async () => found('recommended', 120));
  const show = vi.fn(async () => {});
  const prompts = new VersionPrompts({ check, show });
  await prompts.check();
  check.mockResolvedValue(found('required', 120));
  show.mockReturnValue(pendingAnswer<void>().promise);
  void prompts.check();
  void prompts.check();
  await vi.waitFor(() => expect(prompts.isBlocking).toBe(true));
  // The first check made one call of each. The two overlapping ones share a single run, which adds
  // one more, although build 120 had already been offered as recommended.
  expect([check, show].map(({ mock }) => mock.calls.length)).toEqual([2, 2]);
});
