/*
 * Shows a picture or a video of the chat, from the moment it was chosen until long after it was
 * sent. The view depends on the message's type and on whether the attachment is still as it was
 * chosen. Sent or ready media get their preview from `loadPreview`, which reads through `fileOf`:
 * from the attachment's own path while the message is pending, otherwise from the repository. The
 * whole video is asked for only through the card's `loadPath`.
 */
import { files } from '#platform/files/index.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders } from '#runtime/providers/index.ts';
import { useLoaded } from '#runtime/use-loaded.ts';
import { chatPayloadInt } from '#shared/format/chat-payload.ts';
import { ChatVideoCard } from '#shared/presentation/chat-video-card.tsx';
import { useChatImageActions } from '#shared/presentation/use-chat-image-actions.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { ChatVideoPreparation } from '#shared/ui/chat/chat-media-preparation.tsx';
import { conversationImageDisplaySize } from '#shared/ui/chat/corvane-chat-image-size.ts';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { ImageView } from '#shared/ui/images/image-view.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import {
  type SupportPendingMessage,
  supportChatRepositoryProvider,
} from '../domain/support-chat-repository.ts';
import type { SupportEntry } from '../domain/support-entries.ts';
import { useOpenSupportChat } from './support-chat-context.ts';
import styles from './support-media-message.module.css';

/** A picture or a video, sent or on its way. */
export function SupportMediaMessage({ entry }: { entry: SupportEntry }) {
  const { message, pending } = entry;
  if (message.type === 'VIDEO') {
    // Once preparing has failed, the video gets the ordinary card, though its attachment is still
    // the original.
    const isBeingPrepared = pending?.isOriginal && pending.failure === undefined;
    return isBeingPrepared ? <ChosenVideo pending={pending} /> : <Video entry={entry} />;
  }
  // As it was chosen it may take much memory, and be one that browsers can't read.
  if (pending?.isOriginal) {
    return (
      <div className={styles.picture} style={sizeOfUnknown}>
        <CorvaneIcon icon="image" color="#8e8e93" />
      </div>
    );
  }
  return <Picture entry={entry} />;
}

function ChosenVideo({ pending }: { pending: SupportPendingMessage }) {
  const providers = useProviders();
  const { value: cover } = useLoaded(() => providers.read(supportChatRepositoryProvider).coverOf(pending));
  return <ChatVideoPreparation cover={cover} />;
}

/**
 * With neither measure known the helper gives its default size. An original isn't decoded here, so
 * its tile can have no other.
 */
const sizeOfUnknown = conversationImageDisplaySize(undefined, undefined);

function Video({ entry }: { entry: SupportEntry }) {
  const { message, pending } = entry;
  const { conversationId } = useOpenSupportChat();
  const providers = useProviders();
  const { value: preview } = usePreview(entry);
  // 1280 by 720 gives a ratio of about 1.78. If either is missing or 0, no ratio is passed and
  // nothing is divided by 0. A pending video's payload holds just the duration.
  const width = chatPayloadInt(message.payload, 'width');
  const height = chatPayloadInt(message.payload, 'height');
  return (
    <ChatVideoCard
      cover={preview?.file}
      aspectRatio={width && height ? width / height : undefined}
      durationSeconds={chatPayloadInt(message.payload, 'durationSeconds')}
      loadPath={async (onProgress) =>
        pending?.attachment?.path ??
        providers.read(supportChatRepositoryProvider).mediaPath(conversationId, message, { onProgress })
      }
    />
  );
}

function Picture({ entry }: { entry: SupportEntry }) {
  const route = useRoute();
  const providers = useProviders();
  const showImageActions = useChatImageActions();
  const { conversationId } = useOpenSupportChat();
  const { value: preview, hasFailed, retry } = usePreview(entry);
  const { payload } = entry.message;
  // Measures in the payload come first, so the tile has its size before the file arrives. A
  // pending picture has none there and takes those of the decoded preview.
  const { width, height } = conversationImageDisplaySize(
    chatPayloadInt(payload, 'width') ?? preview?.width,
    chatPayloadInt(payload, 'height') ?? preview?.height,
  );
  const load = () => fileOf(providers, conversationId, entry);
  // The viewer gets a function instead of a file, so the picture is read when the viewer asks for
  // it. The actions shown from there use the viewer as their route, not the chat page.
  const open = () =>
    void CorvaneImageViewer.showMemoryGallery(route, [load], 0, {
      onImageLongPress: (_, viewer) => void showImageActions(viewer, load),
    });
  return (
    <CorvanePressable
      className={styles.picture}
      style={{ width, aspectRatio: `${width} / ${height}` }}
      semanticLabel="查看图片"
      onPressed={hasFailed ? retry : open}
      onContextMenu={(event) => {
        // A pending picture leaves the event alone, so it goes on to the elements around it. For a
        // sent one both calls are needed, or the browser's menu or an outer handler would answer,
        // too.
        if (entry.pending) return;
        event.preventDefault();
        event.stopPropagation();
        void showImageActions(route, load);
      }}
      testId="supportImage"
    >
      {hasFailed && <span className={styles.failure}>加载失败，点击重试</span>}
      {!hasFailed && !preview && <CorvaneCircularProgress size={24} strokeWidth={2} />}
      {preview && (
        <ImageView className={styles.image} source={preview.file} fit="cover" onFailed={() => {}} />
      )}
    </CorvanePressable>
  );
}

interface Preview {
  readonly file: Blob;
  readonly width?: number;
  readonly height?: number;
}

/** What shows before the message is opened. It stays when the message has been sent. */
function usePreview(entry: SupportEntry) {
  const providers = useProviders();
  const { conversationId } = useOpenSupportChat();
  return useLoaded(() => loadPreview(providers, conversationId, entry));
}

async function loadPreview(
  providers: Providers,
  conversationId: string,
  entry: SupportEntry,
): Promise<Preview | undefined> {
  const { message } = entry;
  // Only a literal `true` counts, so a sent video with no payload has no preview. A pending one
  // goes on, as its payload never has this field.
  if (message.type === 'VIDEO' && !entry.pending && message.payload?.hasThumbnail !== true) return undefined;
  const file = await fileOf(providers, conversationId, entry, message.type === 'VIDEO');
  // A width in the payload spares the decoding, which serves only to learn the measures.
  if (chatPayloadInt(message.payload, 'width')) return { file };
  const picture = await createImageBitmap(file);
  // To be read before `close()`, after which both are 0. Closing frees the decoded pixels without
  // waiting for garbage collection.
  const { width, height } = picture;
  picture.close();
  return { file, width, height };
}

async function fileOf(
  providers: Providers,
  conversationId: string,
  { message, pending }: SupportEntry,
  thumbnail = false,
): Promise<Blob> {
  // A pending video without a thumbnail has no path here, so the repository is asked, as for a
  // sent message.
  const local = thumbnail ? pending?.attachment?.thumbnailPath : pending?.attachment?.path;
  const repository = providers.read(supportChatRepositoryProvider);
  const file = await (local
    ? files.read(local)
    : repository.mediaPicture(conversationId, message, { thumbnail }));
  // Throwing makes the load count as failed, so a picture offers to try again. An undefined result
  // would leave its progress circle turning.
  if (!file) throw new TypeError('The file of the message has gone');
  return file;
}
