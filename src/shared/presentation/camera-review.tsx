/*
 * Shows a freshly taken photo or video with two buttons, one to take it again and one to use it.
 * The buttons hand the choice to the caller through callbacks and don't wait for the preview, so a
 * picture that never appears doesn't block the decision. A video preview moves from loading to
 * playing or to failed; a failure replaces the player with a note and passes a diagnostic code up.
 * While it plays, it pauses and resumes with the app's lifecycle.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { CorvaneCameraCaptureResult } from '#core/media/camera-capture.ts';
import type { CommitmentVideoDiagnosticCode } from '#core/media/commitment-video-diagnostic-code.ts';
import { type LifecycleState, lifecycle } from '#runtime/lifecycle.ts';
import { CorvaneUnseenTitle } from '#shared/ui/bars/corvane-unseen-title.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { useImageAddress } from '#shared/ui/images/image-source.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './camera-capture-page.module.css';

/**
 * Counted from mounting, not from the last progress: a preview that hasn't begun to play after 12
 * seconds counts as failed.
 */
const previewLimitMs = 12_000;

interface CameraReviewProps {
  taken: CorvaneCameraCaptureResult;
  /**
   * Changes the buttons alone: labelled ones for a commitment video, round icons otherwise. Both
   * pairs call the same two callbacks.
   */
  isCommitment: boolean;
  onPreviewFailed: (code: CommitmentVideoDiagnosticCode) => void;
  onRetake: () => void;
  onConfirm: () => void;
}

/** Shows what was taken, to use it or to take it again. */
export function CameraReview({
  taken,
  isCommitment,
  onPreviewFailed,
  onRetake,
  onConfirm,
}: CameraReviewProps) {
  // The empty callback means that a file without an address is passed over silently: no picture is
  // drawn, but both buttons still work.
  const address = useImageAddress(taken.file, () => {});
  return (
    <div className={styles.page}>
      <CorvaneUnseenTitle>{taken.type === 'photo' ? '照片已拍好' : '视频已录好'}</CorvaneUnseenTitle>
      {taken.type === 'photo' && address && <img className={styles.picture} src={address} alt="刚拍的照片" />}
      {taken.type === 'video' && address && <VideoPreview address={address} onFailed={onPreviewFailed} />}
      <div className={styles.review}>
        {isCommitment ? (
          <>
            <CorvaneButton
              type="tonal"
              size="large"
              label="重新录制"
              onPressed={onRetake}
              className={styles.decision}
            />
            <CorvaneButton
              size="large"
              label="确认并提交"
              onPressed={onConfirm}
              className={styles.decision}
            />
          </>
        ) : (
          <>
            <CorvanePressable semanticLabel="重新拍摄" className={styles.retake} onPressed={onRetake}>
              <CorvaneIcon icon="close" size={32} />
            </CorvanePressable>
            <CorvanePressable semanticLabel="使用" className={styles.use} onPressed={onConfirm}>
              <CorvaneIcon icon="check" size={32} />
            </CorvanePressable>
          </>
        )}
      </div>
    </div>
  );
}

interface VideoPreviewProps {
  address: string;
  onFailed: (code: CommitmentVideoDiagnosticCode) => void;
}

/** Plays the video again and again. One that this phone can't play can be used all the same. */
function VideoPreview({ address, onFailed }: VideoPreviewProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [state, setState] = useState<'loading' | 'playing' | 'failed'>('loading');
  // Several sources can report the same failure, so the first one wins. If `onError` fires after 3
  // seconds, the timer still runs out at 12, finds `failed` and returns, and the caller gets a
  // single code. As an effect event it reads the current `state`, although the effect that calls
  // it runs just once.
  const fail = useEffectEvent((code: CommitmentVideoDiagnosticCode) => {
    if (state === 'failed') return;
    setState('failed');
    onFailed(code);
  });

  useEffect(() => {
    const limit = setTimeout(() => fail('PREVIEW_TIMEOUT'), previewLimitMs);
    const player = video.current;
    player?.play().then(
      () => {
        // Without this the timer would turn a preview that is already playing into a failed one.
        clearTimeout(limit);
        setState('playing');
      },
      // Either the page was left meanwhile, or `onError` has handled it.
      (error: Error) => error.name === 'AbortError' || player.error || fail('PREVIEW_PLAY_FAILED'),
    );
    return () => clearTimeout(limit);
  }, []);
  // Nobody hears it once they have left the app.
  useEffect(() => {
    if (state !== 'playing') return;
    const follow = (appState: LifecycleState) => {
      if (appState === 'resumed') video.current?.play().catch(() => {});
      else video.current?.pause();
    };
    // Applied at once because the app may have gone to the background while the video was still
    // loading; waiting for the next change would let it play there.
    follow(lifecycle.state);
    return lifecycle.listen(follow);
  }, [state]);

  if (state === 'failed') return <PreviewNote text="本机无法预览，可直接提交或重新录制" />;
  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: the person has just recorded it */}
      <video
        ref={video}
        className={styles.picture}
        src={address}
        loop
        playsInline
        onError={() => fail(state === 'loading' ? 'PREVIEW_INIT_FAILED' : 'PREVIEW_PLAY_FAILED')}
      />
      {state === 'loading' && <PreviewNote text="视频已录好，正在加载预览" />}
    </>
  );
}

const PreviewNote = ({ text }: { text: string }) => (
  <CorvaneText as="p" className={styles.note}>
    {text}
  </CorvaneText>
);
