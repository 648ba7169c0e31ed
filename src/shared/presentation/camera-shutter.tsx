import { clsx } from 'clsx';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { CameraCapture, CameraCaptureKind } from '#core/media/camera-capture.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import styles from './camera-shutter.module.css';

const longPressMs = 500;
/** Whoever slides this far up while holding throws the video away. */
const cancelDistance = 72;

/** Takes a photo by a tap and a video by a hold; a commitment video begins and ends with taps. */
export function CameraShutter({ kind, capture }: { kind: CameraCaptureKind; capture: CameraCapture }) {
  const { step, camera, isCancelArmed, elapsedMs } = useStateOf(capture);
  const isRecording = step === 'recording' || step === 'starting';
  const hold = useHold(capture);
  const takesHolds = kind === 'photoOrVideo';

  let label = '拍照';
  if (takesHolds) label = '拍照，按住摄像';
  if (kind === 'commitmentVideo') label = isRecording ? '结束录制' : '开始录制';

  const tap = () => {
    if (kind !== 'commitmentVideo') return capture.takePhoto();
    if (!isRecording) return capture.beginVideo();
    // Sooner than this it is the second tap of the one that began the video.
    if (elapsedMs > 500) return capture.endVideo();
  };

  return (
    <button
      type="button"
      className={clsx(styles.shutter, isRecording && styles.recording, isCancelArmed && styles.armed)}
      aria-label={label}
      disabled={camera === undefined}
      data-testid="cameraShutter"
      {...(takesHolds && hold.handlers)}
      onClick={() => {
        // The end of a hold is a click, too.
        if (!hold.wasHeld()) void tap();
      }}
    >
      {isRecording && (
        <CorvaneCircularProgress
          className={styles.ring}
          size={100}
          strokeWidth={4}
          color={isCancelArmed ? '#ff453a' : 'primary'}
          value={Math.min(elapsedMs / capture.maxMs, 1)}
          label="录制进度"
        />
      )}
      <span className={styles.disc} />
    </button>
  );
}

/** Follows one finger that holds the shutter. */
function useHold(capture: CameraCapture) {
  const press = useRef<{ readonly from: number; timer?: number; isHeld: boolean }>(undefined);
  const end = useEffectEvent(() => {
    const { timer, isHeld } = press.current ?? {};
    clearTimeout(timer);
    if (isHeld) void capture.endVideo();
  });
  useEffect(() => end, []);

  return {
    /** Whether the press that ended last was one. */
    wasHeld: () => press.current?.isHeld === true,
    handlers: {
      onPointerDown(event: React.PointerEvent<HTMLElement>) {
        // A second finger neither begins a video of its own nor holds on to the one that runs.
        if (capture.state.step !== 'ready') return;
        clearTimeout(press.current?.timer);
        event.currentTarget.setPointerCapture(event.pointerId);
        const begun = { from: event.clientY, isHeld: false, timer: 0 };
        begun.timer = window.setTimeout(() => {
          begun.isHeld = true;
          void capture.beginVideo();
        }, longPressMs);
        press.current = begun;
      },
      onPointerMove({ clientY }: React.PointerEvent) {
        if (press.current?.isHeld) capture.armCancel(press.current.from - clientY >= cancelDistance);
      },
      onPointerUp: end,
      onPointerCancel: end,
      onContextMenu: (event: React.MouseEvent) => event.preventDefault(),
    },
  };
}
