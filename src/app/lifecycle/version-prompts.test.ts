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
  expect(show).toHaveBeenCalledTimes(2);
  check.mockResolvedValue(found('recommended', 121));
  await prompts.check();
  expect(show).toHaveBeenCalledTimes(3);
});

test('a required version is asked for again when something else closes its prompt', async () => {
  const check = vi.fn(async () => found('required', 120));
  const closings = [pendingAnswer<void>(), pendingAnswer<void>()];
  let shown = 0;
  const prompts = new VersionPrompts({ check, show: () => closings[shown++]?.promise ?? Promise.resolve() });
  void prompts.check();
  void prompts.check();
  await vi.waitFor(() => expect(shown).toBe(1));
  closings[0]?.resolve();
  await vi.waitFor(() => expect(shown).toBe(2));
  expect(prompts.isBlocking).toBe(true);
  expect(check).toHaveBeenCalledOnce();
});
