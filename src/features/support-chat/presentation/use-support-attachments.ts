/*
 * Builds the choices of the support chat's attachment panel: each lets the customer pick something
 * and passes it to `send` as one or more drafts. Backing out of a choice sends nothing. All of
 * them run through one `useComposerActions`, as does the separately returned `sendLocation`, so
 * they have `isBusy` in common.
 */
import type { SupportOrder } from '#api/support-chat-models.ts';
import { pickChatAlbum } from '#core/media/chat-album.ts';
import { capturedMedia } from '#core/media/chosen-media.ts';
import { pickAddress } from '#features/address/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { openCameraCapture } from '#shared/presentation/routes.ts';
import type { ChatPreparedMedia } from '#shared/ui/chat/chat-media-preparation.tsx';
import { useComposerActions } from '#shared/ui/chat/use-composer-actions.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import type { SupportDraft } from '../domain/support-chat-repository.ts';
import { pickSupportOrder } from './support-order-picker.tsx';

interface SupportAttachmentOptions {
  /** Resolves when all of them are stored. */
  readonly send: (...drafts: readonly SupportDraft[]) => Promise<unknown>;
  /** Shows what the album is about to hand over; nothing once it has. */
  readonly prepare: (media: ChatPreparedMedia | undefined) => void;
  /** The panel that they are chosen from. */
  readonly closePanel: () => void;
}

/** What can be sent besides text and voice. */
export function useSupportAttachments({ send, prepare, closePanel }: SupportAttachmentOptions) {
  const route = useRoute();

  const pickMedia = async () => {
    // Set before the album opens and narrowed to a video by the callbacks below. The `finally` in
    // `actions` clears it however this ends, after sending too.
    prepare({ kind: 'album' });
    const chosen = await pickChatAlbum({
      onVideoSelected: () => prepare({ kind: 'video' }),
      onCover: (cover) => prepare({ kind: 'video', cover }),
      onRefused: (reason) => CorvaneToast.show(reason),
    });
    // Each chosen item becomes a draft of its own, but all go in one call: three pictures make
    // three drafts and one promise to wait for.
    if (chosen.length > 0) await send(...chosen.map((media) => ({ media })));
  };

  const openCamera = async () => {
    const capture = await openCameraCapture(route, { kind: 'photoOrVideo' });
    if (capture) await send({ media: capturedMedia(capture) });
  };

  const sendLocation = async () => {
    const address = await pickAddress(route);
    if (!address) return;
    const { locationReady, latitude, longitude, mapAddress } = address;
    // The coordinates are compared with `undefined` because 0 is a valid latitude or longitude.
    if (!locationReady || latitude === undefined || longitude === undefined) {
      return { notice: '请先完善服务地址的位置' };
    }
    const name = mapAddress.trim() || '服务位置';
    // `automatic: false` sets this apart from the address that `useSharedServiceAddress` sends by
    // itself: that hook discards failed automatic locations, and must leave one that the customer
    // chose.
    await send({ location: { name, latitude, longitude, automatic: false } });
  };

  const sendOrder = async () => {
    const order: SupportOrder | undefined = await pickSupportOrder(route);
    if (order) await send({ orderId: order.id });
  };

  const { action, run, isBusy } = useComposerActions(closePanel, failureToast('暂时无法连接，请稍后重试'));
  return {
    actions: [
      action('相册', 'image', () => pickMedia().finally(() => prepare(undefined))),
      action('拍摄', 'camera', openCamera),
      action('位置', 'location', sendLocation),
      action('订单', 'receipt', sendOrder),
    ],
    isBusy,
    sendLocation: () => void run(sendLocation),
  };
}
