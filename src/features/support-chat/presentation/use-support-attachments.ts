import type { SupportOrder } from '#api/support-chat-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { ReadableError } from '#core/errors/readable-error.ts';
import { adoptAsChosen, type ChatAlbumItem, pickChatAlbum } from '#core/media/chat-album.ts';
import { coverOfChosen } from '#core/media/video-cover.ts';
import { videoLength } from '#core/media/video-length.ts';
import { pickAddress } from '#features/address/routes.ts';
import { files } from '#platform/files/index.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { openCameraCapture } from '#shared/presentation/routes.ts';
import type { ChatPreparedMedia } from '#shared/ui/chat/chat-media-preparation.tsx';
import { useComposerActions } from '#shared/ui/chat/use-composer-actions.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { SupportDraft } from '../domain/support-chat-repository.ts';
import { pickSupportOrder } from './support-order-picker.tsx';

const mebibyte = 1024 * 1024;
const largestImageBytes = 10 * mebibyte;
const largestVideoBytes = 350 * mebibyte;
const longestVideoSeconds = 300;

interface SupportAttachmentOptions {
  /** Resolves when the message is stored. */
  readonly send: (draft: SupportDraft) => Promise<unknown>;
  /** Shows what is about to come; nothing once it is there. */
  readonly prepare: (media: ChatPreparedMedia | undefined) => void;
  /** The panel that they are chosen from. */
  readonly closePanel: () => void;
}

type Media = Pick<ChatAlbumItem, 'path' | 'file' | 'cover'>;

/** What can be sent besides text and voice. */
export function useSupportAttachments({ send, prepare, closePanel }: SupportAttachmentOptions) {
  const navigator = useNavigator();
  const endPreparation = () => prepare(undefined);

  const sendImage = async ({ path, file }: Media) => {
    if (file.size > largestImageBytes) throw new ReadableError('图片不能超过 10 MB');
    await send({ attachment: { mediaType: 'IMAGE', path } });
  };

  const sendVideo = async ({ path, file, cover }: Media, knownSeconds?: number) => {
    prepare({ kind: 'video', cover });
    if (file.size > largestVideoBytes) throw new ReadableError('视频不能超过 350 MB');
    const seconds = Math.ceil(knownSeconds ?? (await videoLength(file)));
    if (seconds < 1 || seconds > longestVideoSeconds) throw new ReadableError('单个视频最长可发送 5 分钟');
    const picture = await coverOfChosen({ file, cover }, '视频封面生成失败，请重新选择');
    prepare({ kind: 'video', cover: picture });
    const thumbnailPath = files.temporary('jpg');
    await files.write(thumbnailPath, picture);
    await send({ attachment: { mediaType: 'VIDEO', path, thumbnailPath, durationSeconds: seconds } });
  };

  const pickMedia = async () => {
    prepare({ kind: 'album' });
    const chosen = await pickChatAlbum({
      onVideoSelected: () => prepare({ kind: 'video' }),
      onCover: (cover) => prepare({ kind: 'video', cover }),
    });
    for (const { isVideo, file, cover, adopt } of chosen) {
      prepare(isVideo ? { kind: 'video', cover } : { kind: 'album' });
      if (isVideo) await sendVideo(await adopt());
      else {
        const { path } = await adoptAsChosen(file);
        await send({ attachment: { mediaType: 'IMAGE', path }, isOriginal: true });
      }
    }
  };

  const openCamera = async () => {
    const capture = await openCameraCapture(navigator, { kind: 'photoOrVideo' });
    if (capture?.type === 'video') await sendVideo(capture, capture.durationSeconds ?? 1);
    else if (capture) await sendImage(capture);
  };

  const sendLocation = async () => {
    const address = await pickAddress(navigator);
    if (!address) return;
    const { locationReady, latitude, longitude, mapAddress } = address;
    if (!locationReady || latitude === undefined || longitude === undefined) {
      return CorvaneToast.show('请先完善服务地址的位置');
    }
    const name = mapAddress.trim() || '服务位置';
    await send({ location: { name, latitude, longitude, automatic: false } });
  };

  const sendOrder = async () => {
    const order: SupportOrder | undefined = await pickSupportOrder(navigator);
    if (order) await send({ orderId: order.id });
  };

  const { action, run, isBusy } = useComposerActions(closePanel, (error) =>
    CorvaneToast.error(errorText(error, '暂时无法连接，请稍后重试')),
  );
  return {
    actions: [
      action('相册', 'image', () => pickMedia().finally(endPreparation)),
      action('拍摄', 'camera', () => openCamera().finally(endPreparation)),
      action('位置', 'location', sendLocation),
      action('订单', 'receipt', sendOrder),
    ],
    isBusy,
    sendLocation: () => void run(sendLocation),
  };
}
