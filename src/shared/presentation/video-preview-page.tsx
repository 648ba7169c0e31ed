import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { durationOf } from '#core/media/video-length.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneDismissibleMediaSurface } from '#shared/ui/gallery/corvane-dismissible-media-surface.tsx';
import { useLightSystemBars } from '#shared/ui/gallery/use-light-system-bars.ts';
import { CorvaneMediaCloseButton } from '#shared/ui/images/corvane-media-overlay-button.tsx';
import { CorvaneMediaPlaybackButton } from '#shared/ui/images/corvane-media-playback-button.tsx';
import { type ImageSource, useImageAddress } from '#shared/ui/images/image-source.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { formatCorvaneTimerDuration } from '#shared/ui/timers/format-corvane-timer-duration.ts';
import styles from './video-preview-page.module.css';

/** Plays a video over the page that it was opened from. It closes when it is dragged down. */
export function CorvaneVideoPreviewPage({ video: source }: { video: ImageSource }) {
  useLightSystemBars();
  const route = useRoute();
  const isTop = useIsTop();
  const player = useRef<HTMLVideoElement>(null);
  const [hasFailed, setFailed] = useState(false);
  const [isPlaying, setPlaying] = useState(false);
  const [position, setPosition] = useState(0);
  const [duration, setDuration] = useState(0);
  const address = useImageAddress(source, () => setFailed(true));

  const play = async (video: HTMLVideoElement) => {
    try {
      await video.play();
    } catch (error) {
      // Paused in the moment in which it began, it only waits for the next tap.
      if (player.current && Object(error).name !== 'AbortError') setFailed(true);
    }
  };
  const start = useEffectEvent(async (video: HTMLVideoElement) => {
    try {
      setDuration(await durationOf(video));
      video.currentTime = 0;
    } catch {
      if (player.current) setFailed(true);
      return;
    }
    if (isTop && lifecycle.state === 'resumed') await play(video);
  });
  useEffect(() => {
    if (address && player.current) void start(player.current);
  }, [address]);
  // Another page lies above, or this one closes.
  useEffect(() => {
    if (!isTop) player.current?.pause();
  }, [isTop]);
  useEffect(() => lifecycle.listen((state) => state !== 'resumed' && player.current?.pause()), []);

  const toggle = () => {
    const video = player.current;
    if (video?.paused) void play(video);
    else video?.pause();
  };

  return (
    <CorvaneDismissibleMediaSurface
      overlay={
        <>
          <div className={styles.top}>
            <CorvaneMediaCloseButton onPressed={() => void route.back()} testId="conversationVideoClose" />
          </div>
          {!hasFailed && (
            <div className={styles.controls}>
              <CorvaneMediaPlaybackButton
                playing={isPlaying}
                onPressed={toggle}
                testId="conversationVideoPlayPause"
              />
              <div className={styles.progress}>
                <CorvaneText tabular className={styles.time} testId="conversationVideoTime">
                  {`${formatCorvaneTimerDuration(position * 1000)} / ${formatCorvaneTimerDuration(duration * 1000)}`}
                </CorvaneText>
                <input
                  type="range"
                  className={styles.bar}
                  style={{ '--played': `${(100 * position) / (duration || 1)}%` }}
                  aria-label="播放进度"
                  min={0}
                  max={duration}
                  step="any"
                  value={position}
                  onChange={({ target }) => {
                    if (player.current) player.current.currentTime = target.valueAsNumber;
                    setPosition(target.valueAsNumber);
                  }}
                  data-testid="conversationVideoProgress"
                />
              </div>
            </div>
          )}
        </>
      }
    >
      {hasFailed ? (
        <p className={styles.failure}>视频播放失败</p>
      ) : (
        // biome-ignore lint/a11y/useMediaCaption: people send these videos to each other
        <video
          ref={player}
          className={styles.video}
          src={address}
          loop
          playsInline
          onClick={toggle}
          onPlay={() => setPlaying(true)}
          onPause={() => setPlaying(false)}
          onTimeUpdate={({ currentTarget }) => setPosition(Math.min(currentTarget.currentTime, duration))}
        />
      )}
    </CorvaneDismissibleMediaSurface>
  );
}
