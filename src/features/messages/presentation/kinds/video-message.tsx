/*
 * Draws a video message in one of two ways, depending on whether it is still being delivered. An
 * original that hasn't failed shows the thumbnail already seen on the device. Any other message
 * gets a card that fetches the file through the conversation's media.
 */
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { useValue } from '#runtime/providers/index.ts';
import { chatPayloadDouble, chatPayloadInt } from '#shared/format/chat-payload.ts';
import { ChatVideoCard } from '#shared/presentation/chat-video-card.tsx';
import { ChatVideoPreparation } from '#shared/ui/chat/chat-media-preparation.tsx';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { isOriginal } from '../../domain/chat-entries.ts';
import { useMessagePicture } from './image-message.tsx';

/** A video in a chat. */
export function VideoMessage({ message }: { message: ConversationMessageModel }) {
  // A failed original counts as no longer on its way, so it falls through to the ordinary card.
  const isOnItsWay = isOriginal(message) && message.deliveryState !== 'failed';
  return isOnItsWay ? <ChosenVideo message={message} /> : <Video message={message} />;
}

/**
 * Kept apart from Video so that the picture hook doesn't run for a message still being sent.
 */
function ChosenVideo({ message }: { message: ConversationMessageModel }) {
  const media = useValue(chatMediaProvider(message.conversationId));
  return (
    <ChatVideoPreparation
      cover={media.seenThumbnail(message)}
      isWaiting={message.deliveryState === 'queued'}
    />
  );
}

function Video({ message }: { message: ConversationMessageModel }) {
  const { conversationId, payload } = message;
  const media = useValue(chatMediaProvider(conversationId));
  const { value: picture } = useMessagePicture(message);
  // A missing side counts as 0 and leaves the ratio undefined: 1920 by 1080 gives about 1.78,
  // while 1920 by 0 would otherwise give Infinity.
  const width = chatPayloadDouble(payload, 'width') ?? 0;
  const height = chatPayloadDouble(payload, 'height') ?? 0;
  return (
    <ChatVideoCard
      cover={picture}
      aspectRatio={width > 0 && height > 0 ? width / height : undefined}
      durationSeconds={chatPayloadInt(payload, 'durationSeconds') ?? (isOriginal(message) ? undefined : 1)}
      loadPath={(onProgress) => media.path(message, 'mp4', onProgress)}
    />
  );
}
