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
  const line = useRef<SVGPathElement>(null);
  useEffect(() => {
    const waveform = new Waveform();
    const draw = () => line.current?.setAttribute('d', waveform.advance());
    draw();
    const timer = setInterval(draw, 50);
    const stopListening = listenToAmplitudes((amplitude) => waveform.hear(amplitude));
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [listenToAmplitudes]);
  return (
    <svg
      className={styles.waveform}
      viewBox="0 0 170 32"
      aria-hidden="true"
      data-testid="chatRecordingWaveform"
    >
      <path ref={line} />
    </svg>
  );
}
