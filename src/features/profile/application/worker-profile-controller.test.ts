import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileApi } from '#api/worker-profile-api.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  type WorkerProfileController,
  workerProfileChanges,
  workerProfileProvider,
} from './worker-profile-controller.ts';

const profile = (displayName: string) =>
  WorkerProfileModel.fromJson({ applicationStatus: 'DRAFT', displayName });
const onboarding = (json: object = {}) => WorkerOnboardingModel.fromJson(json);

const repository = {
  getProfile: vi.fn<SignedIn<WorkerProfileApi>['getProfile']>(),
  getOnboarding: vi.fn<SignedIn<WorkerProfileApi>['getOnboarding']>(),
};
let container: Container;
let controller: WorkerProfileController;

const shownName = () => controller.state.value?.profile.displayName;

beforeEach(() => {
  vi.resetAllMocks();
  repository.getProfile.mockResolvedValue(profile('旧名'));
  repository.getOnboarding.mockResolvedValue(onboarding());
  container = new Container([
    override(workerProfileRepositoryProvider, repository as unknown as SignedIn<WorkerProfileApi>),
  ]);
  container.listen(workerProfileProvider, () => {});
  controller = container.notifier(workerProfileProvider);
});
afterEach(() => container.dispose());

test('five requests to refresh during one become one more; a failure takes nothing away', async () => {
  await container.outcome(workerProfileProvider);
  const first = pendingAnswer<ReturnType<typeof profile>>();
  repository.getProfile.mockReset().mockReturnValueOnce(first.promise).mockResolvedValue(profile('更新'));
  const refreshes = Array.from({ length: 6 }, () => controller.refreshQuietly());
  expect(controller.state.loading).toBe(false);
  first.resolve(profile('过渡'));
  expect(await Promise.all(refreshes)).toEqual(Array(6).fill(true));
  expect(repository.getProfile).toHaveBeenCalledTimes(2);
  expect(shownName()).toBe('更新');

  repository.getProfile.mockRejectedValue(new Error('offline'));
  expect(await controller.refreshQuietly()).toBe(false);
  expect(controller.state).toMatchObject({ hasError: false, value: { profile: { displayName: '更新' } } });
});

test.each([
  ['its answer', () => controller.take({ profile: profile('新名') })],
  ['a refusal', () => controller.take({})],
  ['no request at all', () => undefined],
])('events during a change load nothing, and once after it has ended with %s', async (_, end) => {
  await container.outcome(workerProfileProvider);
  repository.getProfile.mockClear();
  const leave = container.notifier(workerProfileChanges()).enter({ over: (value) => value });
  for (let event = 0; event < 5; event++) await controller.refreshQuietly();
  expect(repository.getProfile).not.toHaveBeenCalled();
  void end();
  leave?.();
  await vi.waitFor(() => expect(repository.getOnboarding).toHaveBeenCalledTimes(2));
  await new Promise((resolve) => setTimeout(resolve));
  expect(repository.getProfile).toHaveBeenCalledTimes(1);
  expect(shownName()).toBe('旧名');
});

test.each([
  ['a refresh', () => controller.refreshQuietly()],
  ['a load', () => container.refresh(workerProfileProvider)],
])(
  'the answer to a change has the last word over %s that it overtakes, and another one follows',
  async (_, load) => {
    await container.outcome(workerProfileProvider);
    const outdated = pendingAnswer<ReturnType<typeof profile>>();
    const newest = pendingAnswer<ReturnType<typeof profile>>();
    repository.getProfile
      .mockReset()
      .mockReturnValueOnce(outdated.promise)
      .mockReturnValueOnce(newest.promise);
    const refresh = load();
    void controller.take({ profile: profile('新名') });
    expect(shownName()).toBe('新名');
    outdated.resolve(profile('过时'));
    await vi.waitFor(() => expect(repository.getProfile).toHaveBeenCalledTimes(2));
    expect(shownName()).toBe('新名');
    newest.resolve(profile('最新'));
    await refresh;
    expect(shownName()).toBe('最新');
  },
);

test('an answer without Alipay leaves that alone as it was; without any answer the backend is asked', async () => {
  const alipayReceiving = { enabled: true, reportStatus: 'SUCCEEDED' };
  repository.getOnboarding.mockResolvedValue(
    onboarding({ alipayReceiving, receivingRequirement: 'ALIPAY', receivingChannelsReady: true }),
  );
  await container.refresh(workerProfileProvider);
  await controller.take({ onboarding: onboarding() });
  expect(controller.state.value?.onboarding).toEqual(onboarding({ alipayReceiving }));

  repository.getProfile.mockResolvedValue(profile('更新'));
  await controller.take({});
  expect(shownName()).toBe('更新');
});
