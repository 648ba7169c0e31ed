import { useSyncExternalStore } from 'react';
import type { ConversationMessageDeliveryState } from '#api/conversations-models.ts';
import { ChatVideoUploadProgress, type VideoUploadKey } from '#core/media/chat-video-upload-progress.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './chat-delivery-status.module.css';

interface ChatDeliveryStatusProps {
  state: ConversationMessageDeliveryState;
  /** A failed message is on its way again. */
  retrying?: boolean;
  onRetry?: (() => void) | undefined;
  /** Lies on a picture or video, and is white there. */
  overMedia?: boolean;
  /** Names a video, so that its progress shows. */
  uploadKey?: VideoUploadKey | undefined;
}

/** Tells the sender how far a message has got. What was sent shows nothing. */
export function ChatDeliveryStatus({
  state,
  retrying = false,
  onRetry,
  overMedia = false,
  uploadKey,
}: ChatDeliveryStatusProps) {
  const color = overMedia ? '#ffffff' : state === 'failed' ? '#d92d20' : '#999999';
  if (!retrying && (state === 'sent' || state === 'sending')) return null;
  if (!retrying && state === 'failed') {
    return (
      <CorvanePressable
        className={styles.status}
        style={{ color }}
        semanticLabel="重新发送消息"
        onPressed={onRetry}
      >
        <CorvaneIcon icon="refresh" size={14} />
        <span className={styles.retry}>重试</span>
      </CorvanePressable>
    );
  }
  return (
    <span className={styles.status} style={{ color }}>
      {retrying && <CorvaneCircularProgress size={11} strokeWidth={1.4} color="currentColor" />}
      {uploadKey && state === 'uploading' ? (
        <UploadProgress uploadKey={uploadKey} retrying={retrying} />
      ) : retrying ? (
        '重试中'
      ) : state === 'queued' ? (
        '等待发送'
      ) : (
        '上传中'
      )}
    </span>
  );
}

const uploads = ChatVideoUploadProgress.instance;

function UploadProgress({ uploadKey, retrying }: { uploadKey: VideoUploadKey; retrying: boolean }) {
  return useSyncExternalStore(uploads.listen, () => {
    const percent = uploads.percent(uploadKey);
    if (percent === 100) return '正在确认';
    if (percent !== undefined) return `上传中 ${percent}%`;
    if (uploads.isPreparing(uploadKey)) return '准备上传';
    return retrying ? '重试中' : '上传中';
  });
}
