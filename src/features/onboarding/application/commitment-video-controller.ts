import {
  ApiConnectionException,
  ApiException,
  ApiResponseException,
  OperationTimeoutException,
  VideoUploadTooLargeException,
} from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerCommitmentVideoModel } from '#api/worker-onboarding-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import type { CorvaneCameraCaptureResult } from '#core/media/camera-capture.ts';
import type { CommitmentVideoDiagnosticCode } from '#core/media/commitment-video-diagnostic-code.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { DroppedRun, Notifier, notifier, OvertakenRun, UnclearOutcome } from '#runtime/providers/index.ts';
import { commitmentVideoDiagnosticsProvider } from '../data/commitment-video-diagnostics.ts';
import {
  type CommitmentRecording,
  commitmentVideoDraftStoreProvider,
} from '../data/commitment-video-draft-store.ts';
import { isVideoAccepted, uploadCommitmentVideo } from './application-changes.ts';

interface CommitmentVideoState {
  /** What the platform says about the video, and the statement to read aloud. */
  readonly video?: WorkerCommitmentVideoModel | undefined;
  /** Why that isn't known. */
  readonly error?: unknown;
  readonly isLoading: boolean;
  /** The camera is open, or its video is being put away. */
  readonly isRecording: boolean;
  /** The video that goes up next. */
  readonly recording?: CommitmentRecording | undefined;
  /** How much of it has arrived, in percent. */
  readonly progress?: number | undefined;
  /** Why it hasn't, or why there is none any more. */
  readonly message?: string | undefined;
}

/**
 * The video in which a technician promises to work safely: recorded, kept on the device, uploaded and reviewed. Nothing
 * here is lost when the page is left or the profile loads again; a later start finds the draft.
 */
export class CommitmentVideoController extends Notifier<CommitmentVideoState> {
  readonly #loads = new LatestOnly();
  /** The recording is in a file that a later start finds. */
  #isDraft = false;

  override build(): CommitmentVideoState {
    const { ref } = this;
    this.#isDraft = false;
    // A reviewer has decided.
    ref.listen(workerProfileProvider, ({ value }, previous) => {
      const status = value?.onboarding.commitmentVideo.status;
      if (
        status !== previous?.value?.onboarding.commitmentVideo.status &&
        status !== this.state.video?.status
      ) {
        void this.load();
      }
    });
    queueMicrotask(() => void (ref.alive && this.load()));
    return { isLoading: true, isRecording: false };
  }

  async load(): Promise<void> {
    if (this.state.isRecording || this.#isUploading) return;
    const { ref } = this;
    const isLatest = this.#loads.begin();
    this.update({ isLoading: true, error: undefined });
    try {
      const video = await ref.read(workerProfileRepositoryProvider).getCommitmentVideo();
      const draft = await this.#readDraft(video);
      if (!ref.alive || !isLatest()) return;
      // One that found no room on the disk is newer than any draft.
      const recording = draft.message ? undefined : (this.state.recording ?? draft.recording);
      this.#isDraft = recording !== undefined && recording.path === draft.recording?.path;
      const message = draft.message ?? this.state.message;
      this.update({ video, isLoading: false, recording, message });
      if (isVideoAccepted(video)) this.#finish(recording);
      if (video.status === 'APPROVED' && !ref.read(workerProfileProvider).value?.canEnterWorkbench) {
        await ref.notifier(workerProfileProvider).refreshQuietly();
      }
    } catch (error) {
      if (ref.alive && isLatest()) this.update({ isLoading: false, error });
    }
  }

  /**
   * Has a video recorded, keeps it and uploads it; returns whether it was accepted. The video is kept also when the page
   * is left before the camera closes.
   */
  async record(capture: () => Promise<CorvaneCameraCaptureResult | undefined>): Promise<boolean> {
    if (this.state.isRecording || this.#isUploading) return false;
    const { ref } = this;
    const release = ref.hold();
    const request = requestOf(this.state.video);
    this.#loads.cancel();
    this.update({ isRecording: true, isLoading: false });
    try {
      const taken = await capture();
      if (!taken || !ref.alive) return false;
      const { path, durationSeconds = 0, attemptId, file } = taken;
      const video = { path, durationSeconds, attemptId, fileSizeBytes: file.size };
      const recording = await this.#keep(video, request);
      if (!ref.alive) return false;
      this.update({ isRecording: false, recording, message: undefined });
      return await this.submit();
    } finally {
      if (ref.alive && this.state.isRecording) this.update({ isRecording: false });
      release();
    }
  }

  /**
   * Uploads the recording; returns whether there was one. If that fails, it stays, and the message says why; unless an earlier
   * one has arrived after all, which then shows as it is being reviewed.
   */
  async submit(): Promise<boolean> {
    const { recording } = this.state;
    if (!recording || this.#isUploading) return false;
    const { ref } = this;
    const release = ref.hold();
    this.update({ message: undefined, progress: undefined });
    const onProgress = (sentBytes: number, totalBytes: number) => {
      if (ref.alive) this.update({ progress: Math.floor((sentBytes / totalBytes) * 100) });
    };
    try {
      const { path, durationSeconds } = recording;
      const video = await uploadCommitmentVideo(ref, { path, durationSeconds, onProgress });
      if (!ref.alive) return false;
      this.update({ video: { ...this.state.video, ...video } });
      this.#finish(recording);
      return true;
    } catch (error) {
      if (!ref.alive) throw error;
      const isDropped = error instanceof DroppedRun;
      if (!isDropped) this.#report(recording, error);
      if (error instanceof OvertakenRun) {
        this.#discard(recording);
        await ref.notifier(workerProfileProvider).refreshQuietly();
        await this.load();
      } else {
        const reason = errorText(error, isDropped ? '正在提交资料，请稍后重试' : '提交失败，请重试');
        this.update({ message: this.#isDraft ? reason : `${reason}。原片未能保存到草稿，请在本页重试` });
      }
      throw error;
    } finally {
      release();
    }
  }

  async #readDraft(
    video: WorkerCommitmentVideoModel,
  ): Promise<Pick<CommitmentVideoState, 'recording' | 'message'>> {
    const store = this.ref.read(commitmentVideoDraftStoreProvider);
    try {
      const draft = await store?.read(requestOf(video));
      if (!draft || draft.isCurrent || isVideoAccepted(video)) return { recording: draft?.recording };
      const isRefused = video.status === 'REJECTED';
      return { message: isRefused ? '请按审核意见重新录制' : '承诺文案已更新，请按当前文案重新录制' };
    } catch {
      const isWanted = !isVideoAccepted(video) && !this.state.recording;
      return isWanted ? { message: '本机的录制草稿暂时无法读取，请下拉刷新后重试' } : {};
    }
  }

  /** A full disk keeps nobody from uploading what they have recorded. */
  async #keep(video: CommitmentRecording, request: string): Promise<CommitmentRecording> {
    const draft = await this.ref
      .read(commitmentVideoDraftStoreProvider)
      ?.save(video, request)
      .catch(() => undefined);
    this.#isDraft = draft !== undefined;
    return draft ?? video;
  }

  /** The platform has the video: it needn't lie on the device any more. */
  #finish(recording: CommitmentRecording | undefined) {
    if (recording) this.#report(recording);
    this.#discard(recording);
  }

  #discard(recording: CommitmentRecording | undefined) {
    if (recording) {
      void this.ref
        .read(commitmentVideoDraftStoreProvider)
        ?.remove(recording.path)
        .catch(() => undefined);
    }
    this.update({ recording: undefined, message: undefined });
  }

  #report({ attemptId, durationSeconds, fileSizeBytes }: CommitmentRecording, error?: unknown) {
    if (!attemptId) return;
    const cause = error instanceof UnclearOutcome ? error.cause : error;
    this.ref.read(commitmentVideoDiagnosticsProvider)?.report({
      attemptId,
      durationSeconds,
      fileSizeBytes,
      code: error === undefined ? 'SUBMITTED' : codeOf(cause),
      ...(cause instanceof ApiException && {
        httpStatus: cause.statusCode,
        requestId: cause.error.requestId,
      }),
    });
  }

  get #isUploading() {
    return this.ref.read(workerProfileChanges())?.command === uploadCommitmentVideo;
  }
}

/** Exactly what the technician reads aloud. */
export const statementOf = ({ statement = '' }: WorkerCommitmentVideoModel) => statement.trim();

/**
 * What a recording answers: the statement, after a refusal with its reason. A refusal that came later is about the
 * recording itself, which had arrived without the app hearing of it.
 */
const requestOf = (video: WorkerCommitmentVideoModel = {}) =>
  video.status === 'REJECTED' ? `${statementOf(video)}\n${video.rejectionReason ?? ''}` : statementOf(video);

function codeOf(error: unknown): CommitmentVideoDiagnosticCode {
  const isTooLarge = error instanceof ApiException && error.statusCode === 413;
  if (isTooLarge || error instanceof VideoUploadTooLargeException) return 'FILE_TOO_LARGE';
  if (error instanceof ApiException || error instanceof ApiResponseException) return 'UPLOAD_SERVER_FAILED';
  const isLost = error instanceof ApiConnectionException || error instanceof OperationTimeoutException;
  if (isLost) return 'UPLOAD_NETWORK_FAILED';
  return error instanceof DOMException ? 'FILE_UNREADABLE' : 'UPLOAD_FAILED';
}

export const commitmentVideoControllerProvider = notifier(
  'commitmentVideoController',
  () => new CommitmentVideoController(),
);
