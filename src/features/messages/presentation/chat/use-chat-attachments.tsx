/*
 * Provides the composer's actions for pictures, videos, places, orders, coupons and services. Each
 * action lets somebody choose first, then hands the choice to the shared send function, which
 * gives it a message id and deals with failures of the sending itself. Closing a picker without a
 * choice sends nothing. Which actions appear depends on the app mode and on whether there are
 * services to share.
 */
import { customerCouponRepositoryProvider } from '#api/endpoints.ts';
import { type DeviceLocationObservation, displayNameOf } from '#core/location/device-location-observation.ts';
import { pickChatAlbum } from '#core/media/chat-album.ts';
import { type ChosenMedia, capturedMedia } from '#core/media/chosen-media.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { openCameraCapture, pickLocation } from '#shared/presentation/routes.ts';
import type { CorvaneChatComposerAction } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { useComposerActions } from '#shared/ui/chat/use-composer-actions.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import type { ChatDisplay } from '../../application/chat-display.ts';
import { chatMediaProvider } from '../../application/chat-media.ts';
import { shareableServiceItemsProvider } from '../../application/chat-messages.ts';
import { createChatClientMessageId } from '../../domain/client-message-id.ts';
import { conversationRepositoryProvider, type OutgoingType } from '../../domain/conversation-repository.ts';
import { pickCouponTemplate, pickOrder, pickServiceItem } from '../kinds/pickers.tsx';
import type { SendInChat } from './use-chat-sending.ts';

interface ChatAttachmentOptions {
  conversationId: string;
  mode: AppMode;
  display: ChatDisplay;
  send: SendInChat;
  /** The panel that they are chosen from. */
  closePanel: () => void;
}

/** What can be sent besides text and voice. */
export function useChatAttachments({
  conversationId,
  mode,
  display,
  send,
  closePanel,
}: ChatAttachmentOptions): readonly CorvaneChatComposerAction[] {
  const providers = useProviders();
  const route = useRoute();
  // Empty while loading or after a failure, which keeps the service action out of the panel until
  // there is something to pick.
  const services = useValue(shareableServiceItemsProvider(conversationId)).value ?? [];

  const sendMedia = (chosen: readonly ChosenMedia[]) =>
    send((repository) => {
      // The id that send offers covers one message, but a batch needs one for each item. Three
      // chosen pictures get three ids.
      const media = chosen.map((each) => ({ ...each, clientMessageId: createChatClientMessageId() }));
      for (const { type, cover, clientMessageId } of media) {
        // The cover is stored under the id that the video message will carry, and before the
        // sending starts, so that it is there once the message appears. A missing or empty cover
        // is skipped.
        if (type === 'VIDEO' && cover?.length) {
          providers.read(chatMediaProvider(conversationId)).showCover(clientMessageId, cover);
        }
      }
      return repository.sendMedia(conversationId, media);
    });

  const pickMedia = async () => {
    // Shows the preparation row below the messages from the start. The callbacks refine it for a
    // video, and the finally clears it after success, cancelling and failure alike, before
    // anything is sent.
    display.prepare({ kind: 'album' });
    const chosen = await pickChatAlbum({
      onVideoSelected: () => display.prepare({ kind: 'video' }),
      onCover: (cover) => display.prepare({ kind: 'video', cover }),
      onRefused: (reason) => CorvaneToast.show(reason),
    }).finally(() => display.prepare(undefined));
    if (chosen.length > 0) await sendMedia(chosen);
  };

  const openCamera = async () => {
    const capture = await openCameraCapture(route, { kind: 'photoOrVideo' });
    if (capture) await sendMedia([capturedMedia(capture)]);
  };

  const sendPlace = async () => {
    const observation = await pickLocation(route, {
      layout: 'customer',
      title: '选择位置',
      searchHint: '搜索地点，或从附近地点中选择',
    });
    if (!observation) return;
    await send((repository, id) => repository.sendLocation(conversationId, id, sharedPlace(observation)));
  };

  const sendOrder = async () => {
    const orders = await providers.read(conversationRepositoryProvider).shareableOrders(conversationId);
    // Returning a notice skips the picker, which would have nothing to list.
    if (orders.length === 0) return { notice: '当前没有可发送的共同订单' };
    const order = await pickOrder(route, orders);
    if (order) await send((repository, id) => repository.sendOrder(conversationId, id, order.orderId));
  };

  const sendCoupon = async () => {
    const coupons = providers.read(customerCouponRepositoryProvider);
    // Asked for this conversation at each tap, unlike the services, which are loaded with the
    // chat.
    const templates = await coupons.listIssuableWorkerTemplates(conversationId);
    if (templates.length === 0) {
      return { notice: '当前没有已启用的技师券，请联系平台管理员启用模板' };
    }
    const template = await pickCouponTemplate(route, templates);
    if (!template) return;
    await send((repository, id) => repository.sendCouponGrant(conversationId, id, template.id));
  };

  const sendService = async () => {
    const service = await pickServiceItem(route, services);
    if (!service) return;
    await send((repository, id) => repository.sendServiceItem(conversationId, id, service.serviceItemId));
  };

  // What was chosen is sent while the next thing is being chosen.
  const { action } = useComposerActions(closePanel, failureToast('消息发送失败，请稍后重试'));
  const isWorker = mode === 'worker';
  // The mapped type demands an entry for each outgoing type, even an empty one, so a new type
  // can't be forgotten. Object.values keeps the order written here, which makes it the order in
  // the panel: album, camera, place, order, then what only a worker can send.
  const offered: { readonly [Type in OutgoingType]: readonly CorvaneChatComposerAction[] } = {
    TEXT: [],
    AUDIO: [],
    IMAGE: [action('相册', 'image', pickMedia), action('拍摄', 'camera', openCamera)],
    // Chosen with the pictures.
    VIDEO: [],
    LOCATION: [action('位置', 'location', sendPlace)],
    ORDER: [action('订单', 'receipt', sendOrder)],
    COUPON_GRANT: isWorker ? [action('优惠券', 'coupon', sendCoupon)] : [],
    SERVICE_ITEM: isWorker && services.length > 0 ? [action('服务项目', 'service', sendService)] : [],
  };
  return Object.values(offered).flat();
}

/**
 * Turns the picked position into the payload of a location message. Without a place the name is
 * 共享位置, and the address key is left out rather than set to undefined. An accuracy of 12.6 meters
 * is sent as 13.
 */
function sharedPlace({ location, place, accuracyMeters }: DeviceLocationObservation) {
  return {
    ...location,
    name: place ? displayNameOf(place) : '共享位置',
    ...(place?.formattedAddress && { address: place.formattedAddress }),
    accuracyMeters: Math.round(accuracyMeters),
  };
}
