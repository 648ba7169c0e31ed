import { useEffect, useEffectEvent, useState } from 'react';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { useValue } from '#runtime/providers/index.ts';
import { useLoaded } from '#runtime/use-loaded.ts';
import { chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { conversationImageDisplaySize } from '#shared/ui/chat/corvane-chat-image-size.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { ImageSource } from '#shared/ui/images/image-source.ts';
import { ImageView } from '#shared/ui/images/image-view.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { isOriginal } from '../../domain/chat-entries.ts';
import { useOpenChat } from '../chat/chat-context.ts';
import styles from './image-message.module.css';

/** A picture in a chat: blurred at once, small a moment later, and then as it was sent. */
export function ImageMessage({ message }: { message: ConversationMessageModel }) {
  return isOriginal(message) ? <ChosenPicture message={message} /> : <Picture message={message} />;
}

/** As it was chosen it may take much memory, and be one that browsers can't read. */
function ChosenPicture({ message: { deliveryState } }: { message: ConversationMessageModel }) {
  return (
    <div className={styles.image} style={conversationImageDisplaySize(undefined, undefined)}>
      {deliveryState === 'sending' ? (
        <CorvaneCircularProgress size={24} strokeWidth={2} label="正在准备图片" />
      ) : (
        <CorvaneIcon icon="image" color="#8e8e93" />
      )}
    </div>
  );
}

function Picture({ message }: { message: ConversationMessageModel }) {
  const { id, payload } = message;
  const { openPictures } = useOpenChat();
  const { value: picture, hasFailed, retry } = useMessagePicture(message);
  const preview = previewAddress(chatPayloadText(payload, 'immediateThumbnailBase64'));
  const { width, height } = conversationImageDisplaySize(
    chatPayloadInt(payload, 'width'),
    chatPayloadInt(payload, 'height'),
  );
  return (
    <CorvanePressable
      className={styles.image}
      style={{ width, aspectRatio: `${width} / ${height}` }}
      semanticLabel={hasFailed ? '图片加载失败，点击重试' : '查看图片'}
      onPressed={hasFailed ? retry : () => openPictures(id)}
      testId="chatImage"
    >
      {preview && !picture && <img className={styles.preview} src={preview} alt="" />}
      {picture && <ImageView className={styles.picture} source={picture} fit="cover" onFailed={() => {}} />}
      {picture && !message.localMediaPath && <SentPicture message={message} />}
      {hasFailed && !preview && <CorvaneIcon icon="image" color="#8e8e93" />}
    </CorvanePressable>
  );
}

/** Lies above the small one, which a phone's screen shows soft. What this device has sent is whole from the start. */
function SentPicture({ message }: { message: ConversationMessageModel }) {
  const media = useValue(chatMediaProvider(message.conversationId));
  const [picture, setPicture] = useState(() => media.seenImage(message));
  const load = useEffectEvent(() => {
    if (!picture) media.image(message).then(setPicture, () => {});
  });
  useEffect(() => {
    // Whoever only scrolls past it needs no large file.
    const resting = setTimeout(load, restMs);
    return () => clearTimeout(resting);
  }, []);
  return picture && <ImageView className={styles.picture} source={picture} fit="cover" onFailed={() => {}} />;
}

const restMs = 300;

export function useMessagePicture(message: ConversationMessageModel) {
  const media = useValue(chatMediaProvider(message.conversationId));
  return useLoaded<ImageSource>(
    () =>
      media.thumbnail(message).catch((error) => {
        // The whole picture may be there all the same.
        if (message.type === 'IMAGE') return media.image(message);
        throw error;
      }),
    () => media.seenThumbnail(message),
  );
}

/** A tiny picture that comes with the message itself. */
const previewAddress = (base64: string | undefined) =>
  base64 && base64.length <= 32_768 && /^[\w+/]+=*$/.test(base64)
    ? `data:image/webp;base64,${base64}`
    : undefined;
