import { clsx } from 'clsx';
import { useEffect, useRef } from 'react';
import styles from './corvane-chat-recording-overlay.module.css';
import { Waveform } from './waveform.ts';

interface CorvaneChatRecordingOverlayProps {
  /** Letting go would discard the recording. */
  cancelArmed: boolean;
  /** Passes on how loud it is, from 0 to 1. */
  listenToAmplitudes: (listener: (amplitude: number) => void) => () => void;
}

/** Lies over a chat while somebody talks. The finger stays on the button beneath. */
export function CorvaneChatRecordingOverlay({
  cancelArmed,
  listenToAmplitudes,
}: CorvaneChatRecordingOverlayProps) {
  return (
    <div className={clsx(styles.overlay, cancelArmed && styles.armed)}>
      <div
        role="status"
        aria-label={cancelArmed ? '松开取消录音' : '正在录音，松开发送，上滑取消'}
        className={styles.bubble}
        data-testid="chatRecordingWaveformBubble"
      >
        <LiveWaveform listenToAmplitudes={listenToAmplitudes} />
      </div>
      <div className={styles.cancel} data-testid="chatRecordingCancelTarget">
        {cancelArmed ? '松开 取消' : '上滑 取消'}
      </div>
      <div className={styles.send} data-testid="chatRecordingSendTarget">
        {cancelArmed ? '下滑 继续录音' : '松开 发送'}
      </div>
    </div>
  );
}

/** Draws itself 20 times a second, past React. */
function LiveWaveform({ listenToAmplitudes }: Pick<CorvaneChatRecordingOverlayProps, 'listenToAmplitudes'>) {
  const picture = useRef<SVGSVGElement>(null);
  const line = useRef<SVGPathElement>(null);
  useEffect(() => {
    const waveform = new Waveform();
    const draw = () => {
      line.current?.setAttribute('d', waveform.advance());
      picture.current?.setAttribute('aria-valuenow', `${waveform.percent}`);
      picture.current?.setAttribute('aria-valuetext', `${waveform.percent}%`);
    };
    draw();
    const timer = setInterval(draw, 50);
    const stopListening = listenToAmplitudes((amplitude) => waveform.hear(amplitude));
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [listenToAmplitudes]);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a <meter> would draw a bar of its own
    <svg
      ref={picture}
      className={styles.waveform}
      viewBox="0 0 170 32"
      role="meter"
      aria-label="实时录音音波"
      aria-valuenow={0}
      aria-valuemin={0}
      aria-valuemax={100}
      // It changes all the time, and nobody wants to hear each change.
      aria-live="off"
      data-testid="chatRecordingWaveform"
    >
      <path ref={line} />
    </svg>
  );
}
