/*
 * Checks how saving a profile copes with overlapping work, using a container whose repository is
 * replaced by a small fake. The first test holds a reload open, saves meanwhile, and then lets the
 * reload finish with old data. The second starts two saves at once and follows the busy flag until
 * the first has failed.
 */
import { expect, test, vi } from 'vitest';
import type { AccountProfileModel } from '#api/account-profile-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { accountProfileRepositoryProvider } from '../domain/account-profile-repository.ts';
import { accountProfileBusyProvider, accountProfileProvider } from './account-profile-controller.ts';

const update = { displayName: '新', gender: null, birthday: null };

test('a reload that began before a save never brings the old profile back', async () => {
  let saved: AccountProfileModel = { id: 'a', displayName: '旧' };
  // Collects the resolvers of held loads, so the test decides when a reload ends.
  const reloads: (() => void)[] = [];
  const getProfile = vi.fn(async () => saved);
  const repository = {
    getProfile,
    updateProfile: async () => {
      saved = { id: 'a', displayName: '新' };
      return saved;
    },
  };
  const container = new Container([override(accountProfileRepositoryProvider, repository as never)]);
  container.listen(accountProfileProvider, () => {});
  await container.outcome(accountProfileProvider);

  // Only the next load is held; later ones answer at once with whatever is saved by then.
  getProfile.mockImplementationOnce(async () => {
    // Taken before the wait, so this load returns '旧' even though the save happens in between.
    const old = saved;
    await new Promise<void>((resolve) => reloads.push(resolve));
    return old;
  });
  void container.refresh(accountProfileProvider);
  // The save must not start until the reload has read the old profile.
  await vi.waitFor(() => expect(reloads).toHaveLength(1));
  await container.notifier(accountProfileProvider).updateProfile(update);
  reloads[0]?.();
  // A timer runs after the pending promise callbacks, so the late answer has had its chance to
  // overwrite the name.
  await new Promise((resolve) => setTimeout(resolve));
  expect(container.read(accountProfileProvider).value?.displayName).toBe('新');
});

test('a second save is refused while one runs, and a failure ends it', async () => {
  const updateProfile = vi.fn().mockRejectedValue(new Error('offline'));
  const repository = { getProfile: async () => ({ id: 'a' }), updateProfile };
  const container = new Container([override(accountProfileRepositoryProvider, repository as never)]);
  container.listen(accountProfileProvider, () => {});
  const controller = container.notifier(accountProfileProvider);
  // Not awaited, so that the second save meets a running one.
  const first = controller.updateProfile(update);
  expect(container.read(accountProfileBusyProvider)).toBe(true);
  await expect(controller.updateProfile(update)).rejects.toThrow('正在保存资料');
  await expect(first).rejects.toThrow('offline');
  expect(container.read(accountProfileBusyProvider)).toBe(false);
  // The refused save never reached the repository.
  expect(updateProfile).toHaveBeenCalledTimes(1);
});
