import { clsx } from 'clsx';
import { type ReactNode, useEffect, useRef } from 'react';
import {
  CameraCapture,
  type CameraCaptureKind,
  type CorvaneCameraCaptureResult,
} from '#core/media/camera-capture.ts';
import type { CommitmentVideoDiagnostic } from '#core/media/commitment-video-diagnostic-code.ts';
import { appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { host } from '#platform/host/index.ts';
import { useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { CorvaneUnseenTitle } from '#shared/ui/bars/corvane-unseen-title.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useLightSystemBars } from '#shared/ui/gallery/use-light-system-bars.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneMediaOverlayButton } from '#shared/ui/images/corvane-media-overlay-button.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { formatCorvaneTimerDuration } from '#shared/ui/timers/format-corvane-timer-duration.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import styles from './camera-capture-page.module.css';
import { CameraReview } from './camera-review.tsx';
import { CameraShutter } from './camera-shutter.tsx';

export interface CorvaneCameraCapturePageProps {
  kind: CameraCaptureKind;
  /** What the technician reads aloud in a commitment video. */
  promiseText?: string;
  onDiagnostic?: (diagnostic: CommitmentVideoDiagnostic) => void;
}

/** Takes a photo or a video, shows it, and closes with it once the person wants it. */
export function CorvaneCameraCapturePage({ kind, promiseText, onDiagnostic }: CorvaneCameraCapturePageProps) {
  useLightSystemBars();
  const route = useRoute<CorvaneCameraCaptureResult>();
  const providers = useProviders();
  const capture = useOwn(
    () =>
      new CameraCapture({
        kind,
        permissions: providers.read(appPermissionsProvider),
        showMessage: (message) => CorvaneToast.show(message),
        onDiagnostic,
      }),
  );
  const { step, camera, isRefused, capture: taken } = useStateOf(capture);
  useEffect(() => void capture.open(), [capture]);

  const isRecording = step === 'recording' || step === 'finishing';
  useBackGuard(() => !isRecording);

  if (taken) {
    return (
      <CameraReview
        taken={taken}
        isCommitment={kind === 'commitmentVideo'}
        onPreviewFailed={(code) => capture.reportPreview(code)}
        onRetake={() => void capture.retake()}
        onConfirm={() => route.close(capture.confirm())}
      />
    );
  }

  let view: ReactNode = <CorvaneCircularProgress color="#ffffff" />;
  if (step === 'unavailable') {
    const devices = kind === 'photo' ? '相机' : '相机和麦克风';
    view = <CameraUnavailable refused={isRefused && devices} onRetry={() => void capture.open()} />;
  } else if (camera) {
    view = <Viewfinder stream={camera.stream} isMirrored={camera.facing === 'user'} />;
  }
  return (
    <div className={styles.page}>
      {step !== 'unavailable' && <CorvaneUnseenTitle>相机</CorvaneUnseenTitle>}
      <div className={styles.view} data-testid="cameraPreviewArea">
        {view}
        {camera && promiseText && (
          <div className={styles.promise} data-testid="cameraVideoOverlay">
            {promiseText}
          </div>
        )}
        <CloseButton isDisabled={isRecording} />
      </div>
      <Controls kind={kind} capture={capture} />
    </div>
  );
}

function Viewfinder({ stream, isMirrored }: { stream: MediaStream; isMirrored: boolean }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (video.current) video.current.srcObject = stream;
  }, [stream]);
  return (
    <video
      ref={video}
      className={clsx(styles.picture, isMirrored && styles.mirrored)}
      autoPlay
      muted
      playsInline
    />
  );
}

function CloseButton({ isDisabled }: { isDisabled: boolean }) {
  const route = useRoute();
  return (
    <CorvaneIconButton
      icon="close"
      size="large"
      iconSize={32}
      color="#ffffff"
      semanticLabel="关闭"
      className={styles.close}
      onPressed={isDisabled ? undefined : () => void route.back()}
    />
  );
}

function Controls({ kind, capture }: { kind: CameraCaptureKind; capture: CameraCapture }) {
  const { step, camera, isFlashOn, isCancelArmed } = useStateOf(capture);
  const isReady = step === 'ready';
  const isCommitment = kind === 'commitmentVideo';
  let flashLabel = isFlashOn ? '关闭闪光灯' : '开启自动闪光灯';
  if (!camera?.canFlash) flashLabel = '当前摄像头不支持闪光灯';
  return (
    <footer className={styles.controls} data-testid="cameraControlDeck">
      <p className={clsx(styles.hint, isCancelArmed && styles.armed)}>
        <Hint kind={kind} capture={capture} />
      </p>
      <div className={styles.buttons}>
        <div className={styles.side}>
          {!isCommitment && (
            <CorvaneMediaOverlayButton
              icon={isFlashOn ? 'flash' : 'flashOff'}
              size={64}
              iconSize={28}
              tooltip={flashLabel}
              onPressed={isReady && camera?.canFlash ? () => capture.toggleFlash() : undefined}
            />
          )}
        </div>
        <CameraShutter kind={kind} capture={capture} />
        <div className={styles.side}>
          {!isCommitment && (camera === undefined || camera.other) && (
            <CorvaneMediaOverlayButton
              icon="switchCamera"
              size={64}
              iconSize={28}
              tooltip="切换摄像头"
              onPressed={isReady ? () => void capture.switchCamera() : undefined}
            />
          )}
        </div>
      </div>
    </footer>
  );
}

function Hint({ kind, capture }: { kind: CameraCaptureKind; capture: CameraCapture }) {
  const { step, isCancelArmed, elapsedMs } = useStateOf(capture);
  const isCommitment = kind === 'commitmentVideo';
  if (isCommitment && step === 'finishing') return '正在准备视频预览…';
  if (isCommitment && step === 'starting') return '正在启动录制…';
  if (isCancelArmed) return '松开取消';
  if (step === 'recording' || step === 'starting') {
    return `${formatCorvaneTimerDuration(elapsedMs)} · ${isCommitment ? '点击结束录制' : '上滑取消'}`;
  }
  return {
    photo: '轻触拍照',
    photoOrVideo: '轻触拍照，按住摄像',
    commitmentVideo: '点击开始录制，请完整朗读上方承诺',
  }[kind];
}

interface CameraUnavailableProps {
  /** What the person doesn't let the app use. */
  refused: string | false;
  onRetry: () => void;
}

function CameraUnavailable({ refused, onRetry }: CameraUnavailableProps) {
  const route = useRoute();
  const settings = useAction(async () => {
    const hasOpened = await host
      .invoke('cn.kestrafe.customer/platform', 'openSettings', { page: 'app' })
      .catch(() => false);
    if (!hasOpened) CorvaneToast.show('无法打开设置，请手动前往系统设置开启权限');
  });
  return (
    <div className={styles.unavailable}>
      <CorvaneIcon icon="cameraOff" size={48} />
      <CorvaneText as="h1" className={styles.title}>
        {refused ? `需要${refused}权限` : '暂时无法使用相机'}
      </CorvaneText>
      <CorvaneText as="p">
        {refused ? `请在系统设置中允许澜栖汇使用${refused}` : '请检查摄像头状态后重新尝试'}
      </CorvaneText>
      {refused ? (
        <CorvaneButton label="前往设置" loading={settings.isBusy} onPressed={settings.run} />
      ) : (
        <CorvaneButton label="重新尝试" onPressed={onRetry} />
      )}
      <CorvaneButton type="text" label="返回" foregroundColor="#ffffff" onPressed={() => void route.back()} />
    </div>
  );
}
