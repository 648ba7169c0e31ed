import { errorText } from '#core/errors/error-text.ts';
import type { AppPermissions } from '#core/permissions/app-permissions.ts';
import { files } from '#platform/files/index.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { selectionClick } from '#runtime/haptics.ts';
import { type LifecycleState, lifecycle } from '#runtime/lifecycle.ts';
import { StateHolder } from '#runtime/state-holder.ts';
import { adoptFile } from './album.ts';
import { type Camera, type CameraChoice, openCamera } from './camera.ts';
import type {
  CommitmentVideoDiagnostic,
  CommitmentVideoDiagnosticCode,
} from './commitment-video-diagnostic-code.ts';
import { videoLength } from './video-length.ts';
import { VideoRecording } from './video-recording.ts';

/**
 * `photo`: a tap takes one. `photoOrVideo`: a hold records a short video as well. `commitmentVideo`: taps begin and end a
 * video in which a technician makes a promise, always with the front camera.
 */
export type CameraCaptureKind = keyof typeof rules;

const rules = {
  photo: { use: '拍摄照片，供你预览确认后使用', facing: 'environment', minMs: 0, maxMs: 0 },
  photoOrVideo: {
    use: '拍摄照片或视频，供你预览确认后发送',
    facing: 'environment',
    minMs: 1000,
    maxMs: 15_000,
  },
  commitmentVideo: { use: '录制入驻承诺视频，供平台审核', facing: 'user', minMs: 10_000, maxMs: 120_000 },
} as const;

/** What was taken. Whoever gets it owns the file. */
export interface CorvaneCameraCaptureResult {
  readonly path: string;
  readonly type: 'photo' | 'video';
  readonly file: File;
  /** Of a video. */
  readonly durationSeconds?: number;
  /** Of a commitment video: names it in the diagnostics. */
  readonly attemptId?: string;
}

interface CameraCaptureState {
  /**
   * The camera is `opening` also while the app is out of sight. `finishing` lasts until a video is saved, or thrown away.
   */
  readonly step:
    | 'opening'
    | 'unavailable'
    | 'ready'
    | 'takingPhoto'
    | 'starting'
    | 'recording'
    | 'finishing'
    | 'review';
  /** It is the person's refusal that makes the camera unavailable. */
  readonly isRefused: boolean;
  readonly camera?: Camera | undefined;
  readonly isFlashOn: boolean;
  /** Letting go throws the video away. */
  readonly isCancelArmed: boolean;
  readonly elapsedMs: number;
  readonly capture?: CorvaneCameraCaptureResult | undefined;
}

interface CameraCaptureOptions {
  readonly kind: CameraCaptureKind;
  readonly permissions: AppPermissions;
  /** Shows the person why something didn't work. */
  readonly showMessage: (message: string) => void;
  readonly onDiagnostic?: ((diagnostic: CommitmentVideoDiagnostic) => void) | undefined;
}

const resting = { isCancelArmed: false, elapsedMs: 0 };

class AccessRefused extends Error {}

/**
 * Takes a photo or a video with the device's camera, and holds it until the person decides. Out of sight the camera is
 * closed and a running video thrown away. After each wait the step checks whether what was waited for still counts.
 */
export class CameraCapture extends StateHolder<CameraCaptureState> {
  readonly maxMs: number;
  readonly #options: CameraCaptureOptions;
  readonly #openings = new LatestOnly();
  readonly #stopListening = lifecycle.listen((state) => this.#follow(state));
  #choice: CameraChoice;
  #attemptId = crypto.randomUUID();
  #isAskingPermission = false;
  #isAway = false;
  #isConfirmed = false;
  #recording?: { readonly video: VideoRecording; readonly since: number; readonly ticks: number } | undefined;
  #isHeld = false;

  constructor(options: CameraCaptureOptions) {
    super({ step: 'opening', isRefused: false, isFlashOn: false, ...resting });
    this.#options = options;
    const { facing, maxMs } = rules[options.kind];
    this.#choice = { facing };
    this.maxMs = maxMs;
  }

  async open(choice = this.#choice): Promise<void> {
    const isLatest = this.#openings.begin();
    this.#choice = choice;
    this.#closeCamera();
    this.update({ step: 'opening', isFlashOn: false, ...resting });
    try {
      await this.#requirePermissions();
      if (!isLatest() || this.#isAway) return;
      const camera = await openCamera(choice, { withSound: this.#options.kind !== 'photo' });
      if (isLatest()) this.#show(camera);
      else camera.close();
    } catch (error) {
      if (isLatest()) this.#becomeUnavailable(error);
    }
  }

  async switchCamera(): Promise<void> {
    const { step, camera } = this.state;
    if (step !== 'ready' || !camera?.other) return;
    selectionClick();
    await this.open(camera.other);
  }

  toggleFlash() {
    if (this.state.step === 'ready') this.update({ isFlashOn: !this.state.isFlashOn });
  }

  async takePhoto(): Promise<void> {
    const { step, camera, isFlashOn } = this.state;
    if (step !== 'ready' || !camera) return;
    selectionClick();
    this.update({ step: 'takingPhoto' });
    const isCurrent = () => this.#isAt('takingPhoto') && this.state.camera === camera;
    try {
      const photo = await adoptFile(await camera.takePicture(isFlashOn), 'jpg');
      if (isCurrent()) this.update({ step: 'review', capture: { ...photo, type: 'photo' } });
      else await files.remove(photo.path);
    } catch (error) {
      if (!isCurrent()) return;
      this.update({ step: 'ready' });
      this.#options.showMessage(errorText(error, '拍照失败，请重新拍摄', []));
    }
  }

  /** `endVideo` ends it, and so does its greatest length. */
  async beginVideo(): Promise<void> {
    const { step, camera } = this.state;
    if (step !== 'ready' || !camera) return;
    this.#attemptId = crypto.randomUUID();
    this.#isHeld = true;
    selectionClick();
    this.update({ step: 'starting', ...resting });
    const isCurrent = () => this.#isAt('starting') && this.state.camera === camera;
    try {
      const video = await VideoRecording.start(camera.stream);
      if (!isCurrent()) return void (await video.discard());
      this.#recording = {
        video,
        since: performance.now(),
        ticks: window.setInterval(() => this.#tick(), 50),
      };
      this.update({ step: 'recording' });
      // Also when something else takes the camera.
      void video.stopped.then(() => {
        if (this.#recording?.video === video) void this.#finish({ discard: false });
      });
    } catch (error) {
      if (!isCurrent()) return;
      this.#report('RECORDING_START_FAILED');
      this.update({ step: 'ready', ...resting });
      this.#options.showMessage(errorText(error, '录像失败，请重新拍摄', []));
      return;
    }
    if (!this.#isHeld) await this.endVideo();
  }

  /** Also for a video that is only about to begin. */
  async endVideo(): Promise<void> {
    this.#isHeld = false;
    if (this.#isAt('recording')) await this.#finish({ discard: this.state.isCancelArmed });
  }

  armCancel(isCancelArmed: boolean) {
    const canCancel = this.#isAt('recording') || this.#isAt('starting');
    if (canCancel && isCancelArmed !== this.state.isCancelArmed) this.update({ isCancelArmed });
  }

  /** The file is the caller's from now on. */
  confirm(): CorvaneCameraCaptureResult | undefined {
    this.#isConfirmed = true;
    return this.state.capture;
  }

  async retake(): Promise<void> {
    const { capture } = this.state;
    this.update({ capture: undefined });
    this.#getReady();
    if (capture) await files.remove(capture.path);
  }

  /** The page can't play the video that it shows; it can be used all the same. */
  reportPreview(code: CommitmentVideoDiagnosticCode) {
    const { capture } = this.state;
    this.#report(code, capture?.durationSeconds, capture?.file.size);
  }

  dispose() {
    const { capture } = this.state;
    this.#stopListening();
    this.#leaveCamera();
    this.update({ step: 'unavailable' });
    if (capture && !this.#isConfirmed) void files.remove(capture.path);
  }

  #follow(state: LifecycleState) {
    // The system's question lies above the app, too.
    if (this.#isAskingPermission) return;
    if (state === 'resumed') {
      const wasAway = this.#isAway;
      this.#isAway = false;
      if (wasAway && this.#isAt('opening')) void this.open();
    } else if (!this.#isAway) {
      this.#isAway = true;
      this.#leaveCamera();
    }
  }

  /** Keeps only what was taken already. */
  #leaveCamera() {
    this.#openings.cancel();
    const recording = this.#takeRecording();
    if (recording) {
      this.#report('RECORDING_INTERRUPTED', recording.seconds);
      void recording.video.discard();
    }
    this.#closeCamera();
    if (!this.#isAt('review') && !this.#isAt('finishing')) this.update({ step: 'opening', ...resting });
  }

  async #requirePermissions() {
    const { kind, permissions } = this.#options;
    const { use } = rules[kind];
    this.#isAskingPermission = true;
    try {
      if (!(await permissions.camera(`用于${use}。拒绝后无法使用拍摄功能。`))) {
        this.#report('CAMERA_PERMISSION_DENIED');
        throw new AccessRefused();
      }
      if (kind === 'photo') return;
      if (!(await permissions.microphone(`用于${use}时录制声音。拒绝后无法录制带声音的视频。`))) {
        this.#report('MICROPHONE_PERMISSION_DENIED');
        throw new AccessRefused();
      }
    } finally {
      this.#isAskingPermission = false;
      this.#isAway = lifecycle.state === 'paused';
    }
  }

  #show(camera: Camera) {
    if (this.#options.kind === 'commitmentVideo' && camera.facing === 'environment') {
      camera.close();
      this.#becomeUnavailable(new Error('There is no front camera'));
      return;
    }
    camera.whenLost(() => {
      if (this.state.camera !== camera) return;
      this.#closeCamera();
      // A video that was running is kept, and the camera opens again afterwards.
      if (!['recording', 'finishing', 'review'].includes(this.state.step)) void this.open();
    });
    this.update({ step: 'ready', camera });
  }

  #becomeUnavailable(error: unknown) {
    const isRefused = error instanceof AccessRefused || (error as Error).name === 'NotAllowedError';
    if (!(error instanceof AccessRefused)) {
      this.#report(isRefused ? 'CAMERA_PERMISSION_DENIED' : 'CAMERA_INIT_FAILED');
    }
    this.update({ step: 'unavailable', isRefused });
  }

  #closeCamera() {
    this.state.camera?.close();
    this.update({ camera: undefined });
  }

  /** Back to the camera, which may have been closed meanwhile. */
  #getReady() {
    if (this.state.camera) this.update({ step: 'ready', ...resting });
    else if (this.#isAway) this.update({ step: 'opening', ...resting });
    else void this.open();
  }

  #tick() {
    if (!this.#recording) return;
    const elapsedMs = performance.now() - this.#recording.since;
    // A video of full length is kept, wherever the finger is.
    if (elapsedMs >= this.maxMs) void this.#finish({ discard: false });
    else this.update({ elapsedMs });
  }

  #takeRecording() {
    if (!this.#recording) return undefined;
    const { video, since, ticks } = this.#recording;
    this.#recording = undefined;
    clearInterval(ticks);
    const elapsedMs = performance.now() - since;
    return { video, elapsedMs, seconds: Math.trunc(elapsedMs / 1000) };
  }

  async #finish({ discard }: { readonly discard: boolean }): Promise<void> {
    const recording = this.#takeRecording();
    if (!recording) return;
    const { video, elapsedMs, seconds } = recording;
    const { minMs } = rules[this.#options.kind];
    this.update({ step: 'finishing' });
    try {
      if (discard) await video.discard();
      else if (elapsedMs < minMs) {
        this.#report('RECORDING_TOO_SHORT', seconds);
        this.#options.showMessage(`请至少录制 ${minMs / 1000} 秒`);
        await video.discard();
      } else {
        await this.#review(video, seconds);
      }
    } catch (error) {
      this.#report('RECORDING_SAVE_FAILED', seconds);
      this.#options.showMessage(errorText(error, '录像失败，请重新拍摄', []));
    }
    if (this.#isAt('finishing')) this.#getReady();
  }

  async #review(video: VideoRecording, seconds: number) {
    const { path } = video;
    const file = await video.finish();
    const isCommitment = this.#options.kind === 'commitmentVideo';
    // A promise can be used also where this phone can't play it.
    const isUsable = file && (isCommitment || (await canPlay(file)));
    if (isUsable && this.#isAt('finishing')) {
      const durationSeconds = Math.min(Math.max(seconds, 1), this.maxMs / 1000);
      const attempt = isCommitment && { attemptId: this.#attemptId };
      this.update({ step: 'review', capture: { path, file, type: 'video', durationSeconds, ...attempt } });
      return;
    }
    await files.remove(path);
    if (!this.#isAt('finishing')) return;
    if (!isCommitment) {
      this.#options.showMessage('视频预览失败，请重新拍摄');
    } else if (video.isEmpty) {
      this.#report('FILE_EMPTY', seconds, 0);
      this.#options.showMessage('录像文件为空，请重新录制');
    } else {
      this.#report('FILE_UNREADABLE', seconds);
      this.#options.showMessage('无法读取录像文件，请重新录制');
    }
  }

  /** Asked after a wait, when the step may be another one. */
  #isAt(step: CameraCaptureState['step']) {
    return this.state.step === step;
  }

  #report(code: CommitmentVideoDiagnosticCode, durationSeconds?: number, fileSizeBytes?: number) {
    this.#options.onDiagnostic?.({ attemptId: this.#attemptId, code, durationSeconds, fileSizeBytes });
  }
}

const canPlay = (video: File) =>
  videoLength(video).then(
    () => true,
    () => false,
  );
