import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import type { WorkerApplicationInput } from '../domain/worker-profile-fields.ts';
import {
  type WorkerProfileRepository,
  workerProfileRepositoryProvider,
} from '../domain/worker-profile-repository.ts';
import {
  type WorkerProfileController,
  workerProfileBusyProvider,
  workerProfileProvider,
} from './worker-profile-controller.ts';

const profile = (displayName: string) =>
  WorkerProfileModel.fromJson({ applicationStatus: 'DRAFT', displayName });
const onboarding = (json: object = {}) => WorkerOnboardingModel.fromJson(json);
const input: WorkerApplicationInput = { displayName: '新名', yearsExperience: 1, introduction: '' };

const repository = {
  getProfile: vi.fn<WorkerProfileRepository['getProfile']>(),
  getOnboarding: vi.fn<WorkerProfileRepository['getOnboarding']>(),
  saveDraft: vi.fn<WorkerProfileRepository['saveDraft']>(),
  deleteCertificationDocument: vi.fn<WorkerProfileRepository['deleteCertificationDocument']>(),
  uploadCommitmentVideo: vi.fn<WorkerProfileRepository['uploadCommitmentVideo']>(),
};
let container: Container;
let controller: WorkerProfileController;
let leavePage: () => void;

const shownName = () => controller.state.value?.profile.displayName;

beforeEach(async () => {
  vi.resetAllMocks();
  repository.getProfile.mockResolvedValue(profile('旧名'));
  repository.getOnboarding.mockResolvedValue(onboarding());
  container = new Container([
    override(workerProfileRepositoryProvider, repository as unknown as WorkerProfileRepository),
  ]);
  leavePage = container.listen(workerProfileProvider, () => {});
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
  await Promise.all(refreshes);
  expect(repository.getProfile).toHaveBeenCalledTimes(2);
  expect(shownName()).toBe('更新');

  repository.getProfile.mockRejectedValue(new Error('offline'));
  await controller.refreshQuietly();
  expect(controller.state).toMatchObject({ hasError: false, value: { profile: { displayName: '更新' } } });
  expect(controller.lastError).toEqual(new Error('offline'));
});

test('a save has the last word over the refresh that it overtakes, and another one follows it', async () => {
  await container.outcome(workerProfileProvider);
  const outdated = pendingAnswer<ReturnType<typeof profile>>();
  const saved = pendingAnswer<ReturnType<typeof profile>>();
  repository.getProfile.mockReset().mockReturnValueOnce(outdated.promise).mockResolvedValue(profile('最新'));
  repository.saveDraft.mockReturnValue(saved.promise);

  const refresh = controller.refreshQuietly();
  const save = controller.saveDraft(input);
  expect(container.read(workerProfileBusyProvider)).toBe(true);
  expect(await controller.saveDraft(input)).toBe(false);
  outdated.resolve(profile('过时'));
  await refresh;
  expect(shownName()).toBe('旧名');

  saved.resolve(profile('新名'));
  expect(await save).toBe(true);
  expect(container.read(workerProfileBusyProvider)).toBe(false);
  expect(shownName()).toBe('新名');
  await vi.waitFor(() => expect(shownName()).toBe('最新'));
  expect(repository.getProfile).toHaveBeenCalledTimes(2);
});

test('an answer without Alipay leaves it as it was; a failed save changes nothing and says why', async () => {
  const alipayReceiving = { enabled: true, reportStatus: 'SUCCEEDED' };
  repository.getOnboarding.mockResolvedValue(onboarding({ alipayReceiving, receivingRequirement: 'ALIPAY' }));
  await controller.reload();
  repository.deleteCertificationDocument.mockResolvedValue(onboarding());
  expect(await controller.deleteCertificationDocument('d1')).toBe(true);
  const { value } = controller.state;
  expect(value?.onboarding).toEqual(onboarding({ alipayReceiving }));

  repository.deleteCertificationDocument.mockRejectedValue(new Error('offline'));
  expect(await controller.deleteCertificationDocument('d2')).toBe(false);
  expect(controller.lastError).toEqual(new Error('offline'));
  expect(controller.state.value).toBe(value);
});

test('a video is uploaded before the profile is there and after its page has gone; a returned one is a failure', async () => {
  const uploaded = pendingAnswer<{ status: string }>();
  repository.uploadCommitmentVideo.mockReturnValue(uploaded.promise);
  const upload = controller.uploadCommitmentVideo('video.mp4', 20);
  expect(await controller.uploadCommitmentVideo('video.mp4', 20)).toBeUndefined();
  expect(String(controller.lastError)).toBe('正在提交资料，请稍后重试');
  leavePage();
  await container.outcome(workerProfileProvider);
  container.flush();
  uploaded.resolve({ status: 'PENDING_REVIEW' });
  expect(await upload).toEqual({ status: 'PENDING_REVIEW' });
  expect(container.read(workerProfileProvider).value?.onboarding.commitmentVideo.status).toBe(
    'PENDING_REVIEW',
  );

  repository.uploadCommitmentVideo.mockResolvedValue({ status: 'REJECTED' });
  expect(await controller.uploadCommitmentVideo('video.mp4', 20)).toBeUndefined();
  expect(String(controller.lastError)).toBe('这段视频已被退回，请重新录制');
});

test('what was saved for one account never shows for the next', async () => {
  await container.outcome(workerProfileProvider);
  const saved = pendingAnswer<ReturnType<typeof profile>>();
  repository.saveDraft.mockReturnValue(saved.promise);
  const save = controller.saveDraft(input);
  repository.getProfile.mockResolvedValue(profile('别人'));
  container.reset(workerProfileProvider);
  await container.outcome(workerProfileProvider);
  saved.resolve(profile('新名'));
  await save;
  expect(shownName()).toBe('别人');
});
