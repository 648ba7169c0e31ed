/*
 * Runs the commitment video controller against a mocked repository and files in memory, to check
 * what becomes of a recording when the page is left, the upload fails or the app starts anew. The
 * real draft store is used, so a draft written by one container can be found by the next. Each
 * test begins with a started container and no drafts; disposing it and calling start again plays a
 * restart. What the backend knows is set through getCommitmentVideo, independently of whether the
 * upload call fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import type { CorvaneCameraCaptureResult } from '#core/media/camera-capture.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { commitmentVideoDiagnosticsProvider } from '../data/commitment-video-diagnostics.ts';
import {
  CommitmentVideoDraftStore,
  commitmentVideoDraftStoreProvider,
} from '../data/commitment-video-draft-store.ts';
import {
  type CommitmentVideoController,
  commitmentVideoControllerProvider,
} from './commitment-video-controller.ts';

const attemptId = '3f0c8a52-7c1d-4b6e-9a3f-0123456789ab';
const statement = '我承诺';
/**
 * Shared by all containers and tests, which is why drafts outlive a restart and have to be removed
 * before each test.
 */
const files = memoryFiles();
/**
 * The two plain functions keep their answers, while the two mocks lose theirs with each reset and
 * get them from beforeEach or the test.
 */
const repository = {
  getProfile: async () => WorkerProfileModel.fromJson({ applicationStatus: 'APPROVED' }),
  getOnboarding: async () => WorkerOnboardingModel.fromJson({}),
  getCommitmentVideo: vi.fn(),
  uploadCommitmentVideo: vi.fn(),
};
const report = vi.fn();

/**
 * Replaced by each start. The state is read through the variable, so it belongs to the current
 * controller even after a restart.
 */
let container: Container;
let controller: CommitmentVideoController;
let leavePage: () => void;
const state = () => controller.state;

/**
 * The store gets the same files, address and account string each time; otherwise a restart
 * wouldn't look for the draft in the same place. It resolves once the controller has finished
 * loading.
 */
function start() {
  container = new Container([
    override(workerProfileRepositoryProvider, repository as never),
    override(
      commitmentVideoDraftStoreProvider,
      new CommitmentVideoDraftStore(files, 'https://api.test', 'a1'),
    ),
    override(commitmentVideoDiagnosticsProvider, { report } as never),
  ]);
  // This listener stays until the container is disposed, so leavePage gives up the controller's
  // listener alone.
  container.listen(workerProfileProvider, () => {});
  leavePage = container.listen(commitmentVideoControllerProvider, () => {});
  controller = container.notifier(commitmentVideoControllerProvider);
  return vi.waitFor(() => expect(state().isLoading).toBe(false));
}

/**
 * Writes a real file for each recording, as the draft store has to have something to move.
 */
async function takeVideo(): Promise<CorvaneCameraCaptureResult> {
  const path = files.temporary('webm');
  await files.write(path, 'a video');
  return { path, file: (await files.read(path)) as File, type: 'video', durationSeconds: 20, attemptId };
}

// The order matters: the reset wipes the mocks' answers, so they are set after it, and start comes
// last because loading already asks for the video and the drafts.
beforeEach(async () => {
  vi.resetAllMocks();
  await files.remove('commitment-drafts');
  repository.getCommitmentVideo.mockResolvedValue({ status: 'NOT_SUBMITTED', statement });
  await start();
});
afterEach(() => container.dispose());

test('a recording survives a reload of the profile and a page that is left', async () => {
  const taken = pendingAnswer<CorvaneCameraCaptureResult>();
  repository.uploadCommitmentVideo.mockResolvedValue({ status: 'PENDING_REVIEW' });
  // Not awaited yet: the camera's answer is held back, so that the reload and the leaving happen
  // in the middle of the recording.
  const recorded = controller.record(() => taken.promise);
  await container.refresh(workerProfileProvider);
  leavePage();
  container.flush();
  // Nobody listens any more, yet the same controller must come back, or the running recording
  // would end in one that no page can reach.
  expect(container.notifier(commitmentVideoControllerProvider)).toBe(controller);
  taken.resolve(await takeVideo());
  expect(await recorded).toBe(true);
  expect(report).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ code: 'SUBMITTED', attemptId }));
  // Polled, since the draft may be removed a little after record has resolved.
  await vi.waitFor(async () => expect(await files.list('commitment-drafts')).toEqual([]));
});

/** The page shows why, and whoever is elsewhere is told by the command's words. */
const failToRecord = (take = takeVideo) =>
  expect(controller.record(take)).rejects.toThrow('视频还没有传完，请检查网络后重新上传');

test('what couldn’t be uploaded is offered again by the next start, unless the platform asks for something else by then', async () => {
  repository.uploadCommitmentVideo.mockRejectedValue(new ApiConnectionException());
  await failToRecord();
  expect(state()).toMatchObject({
    recording: { durationSeconds: 20 },
    message: expect.stringContaining('上传'),
  });
  expect(report).toHaveBeenCalledWith(expect.objectContaining({ code: 'UPLOAD_NETWORK_FAILED' }));
  container.dispose();

  // The draft comes back with its length and attempt id, but without the message of the failed
  // upload.
  await start();
  expect(state()).toMatchObject({ recording: { durationSeconds: 20, attemptId }, message: undefined });
  container.dispose();

  repository.getCommitmentVideo.mockResolvedValue({ status: 'NOT_SUBMITTED', statement: '新的承诺' });
  // The draft was spoken to the former statement, so it is dropped and the message asks for a new
  // one.
  await start();
  expect(state()).toMatchObject({ recording: undefined, message: '承诺文案已更新，请按当前文案重新录制' });
  container.dispose();

  // It had arrived after all, and was refused: the same one again would be refused again.
  repository.getCommitmentVideo.mockResolvedValue({ status: 'REJECTED', statement, rejectionReason: '太暗' });
  await start();
  expect(state()).toMatchObject({ recording: undefined, message: '请按审核意见重新录制' });
  // Recorded after the refusal, so the next start must offer this one although the backend still
  // answers REJECTED.
  await failToRecord();
  container.dispose();
  await start();
  expect(state().recording).toBeDefined();
  container.dispose();

  // It had arrived after all.
  repository.getCommitmentVideo.mockResolvedValue({ status: 'PENDING_REVIEW', statement });
  // The backend's status now proves that the upload got through. The draft goes, and the success
  // is reported late, under the attempt id saved with it.
  await start();
  expect(state().recording).toBeUndefined();
  expect(report).toHaveBeenLastCalledWith(expect.objectContaining({ code: 'SUBMITTED', attemptId }));
});

test('a recording for which the disk had no room isn’t replaced by the draft before it', async () => {
  repository.uploadCommitmentVideo.mockRejectedValue(new ApiConnectionException());
  await failToRecord();
  const newest = await takeVideo();
  // Fails only the next move, so the first recording's draft is still on the disk while the newest
  // one exists only at its temporary path.
  vi.spyOn(files, 'move').mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
  await failToRecord(async () => newest);
  expect(state().message).toContain('原片未能保存到草稿');
  // Loading again reads the drafts while the newest recording is held in memory, and that one has
  // to win.
  await controller.load();
  expect(state().recording?.path).toBe(newest.path);
});

test('a first video that has arrived after all shows as it is being reviewed, and not the one recorded since', async () => {
  repository.uploadCommitmentVideo.mockRejectedValue(new ApiConnectionException());
  await failToRecord();
  repository.getCommitmentVideo.mockResolvedValue({ status: 'PENDING_REVIEW', statement });
  // The upload still fails, but the command then finds a video under review. It belongs to the
  // earlier recording, so the new one is rejected with the words for being overtaken and no draft
  // is kept.
  await expect(controller.record(takeVideo)).rejects.toThrow('之前的视频已提交审核，这段未提交');
  expect(state()).toMatchObject({ video: { status: 'PENDING_REVIEW' }, recording: undefined });
  await vi.waitFor(async () => expect(await files.list('commitment-drafts')).toEqual([]));
});

test('a video that had arrived although its answer was lost is accepted when it is uploaded again', async () => {
  repository.uploadCommitmentVideo.mockRejectedValue(new ApiConnectionException());
  await failToRecord();
  repository.getCommitmentVideo.mockResolvedValue({ status: 'PENDING_REVIEW', statement });
  // Here the same recording is sent again, so the video found under review counts as its own:
  // submit gives true even though the upload mock still rejects.
  expect(await controller.submit()).toBe(true);
  expect(state()).toMatchObject({ video: { status: 'PENDING_REVIEW' }, recording: undefined });
});
