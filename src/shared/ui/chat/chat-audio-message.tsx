import { clsx } from 'clsx';
import { useSyncExternalStore } from 'react';
import { chatVoicePlayback } from '#core/media/voice/chat-voice-playback.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneToast } from '../toast/corvane-toast.ts';
import styles from './chat-audio-message.module.css';

interface ChatAudioMessageProps {
  /** Names the message: it plays on while its row is out of sight. */
  id: string;
  /** Brings the recording onto this device, if it isn't there yet. */
  loadPath: () => Promise<string>;
  durationSeconds: number;
  isMine: boolean;
}

/** A voice message inside its bubble. A tap plays it, another one stops it. */
export function ChatAudioMessage({ id, loadPath, durationSeconds, isMine }: ChatAudioMessageProps) {
  const route = useRoute();
  const state = useSyncExternalStore(chatVoicePlayback.listen, () => chatVoicePlayback.stateOf(id));
  const seconds = Math.max(1, Math.min(60, durationSeconds));
  return (
    <CorvanePressable
      className={clsx(styles.voice, isMine && styles.mine)}
      style={{ width: Math.max(64, 60 + 2 * seconds) }}
      semanticLabel={`${{ idle: '', loading: '正在加载，', playing: '正在播放，' }[state]}${seconds}秒语音`}
      onPressed={() =>
        void chatVoicePlayback.toggle(id, loadPath).catch(() => {
          if (route.isOpen()) CorvaneToast.info('语音加载失败，请稍后重试');
        })
      }
      testId="chatVoiceContent"
    >
      <Wave className={clsx(state === 'playing' && styles.playing)} />
      <span className={styles.duration}>{seconds}″</span>
    </CorvanePressable>
  );
}

/** Sound that leaves a mouth; it points away from the sender. */
const Wave = ({ className }: { className: string }) => (
  <svg className={clsx(styles.wave, className)} viewBox="0 0 24 24" aria-hidden="true">
    <circle cx="3" cy="12" r="1.4" fill="currentColor" stroke="none" />
    <path d="M5.5 7.67a5 5 0 0 1 0 8.66" />
    <path d="M8 3.34a10 10 0 0 1 0 17.32" />
  </svg>
);
