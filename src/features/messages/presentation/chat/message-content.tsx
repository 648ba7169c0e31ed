/*
 * Decides how the content of each message type is drawn and carries out what a tap on it does. A
 * table maps the type to a bubble surface and a component, to plain words, or to a fallback for
 * types it doesn't know. The components read the loosely typed payload through helpers that may
 * find nothing, so each has its own answer to a missing field. Orders and service items are looked
 * up again when tapped, because the message itself holds too little to open their pages.
 */
import type { ComponentType } from 'react';
import { type ConversationMessageModel, isPaymentReminder } from '#api/conversations-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { openBooking } from '#features/booking/routes.ts';
import { orderDetailFor } from '#features/order-pages/routes.ts';
import { openWorkerDetail } from '#features/workers/routes.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { chatPayloadDouble, chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { useMapAppPicker } from '#shared/presentation/phone-apps.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChatAudioMessage } from '#shared/ui/chat/chat-audio-message.tsx';
import type { CorvaneChatBubbleSurface } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { CorvaneChatLocationCard } from '#shared/ui/chat/corvane-chat-location-card.tsx';
import { CorvaneChatOrderCard } from '#shared/ui/chat/corvane-chat-order-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { chatMediaProvider } from '../../application/chat-media.ts';
import {
  claimCouponGrant,
  couponGrantClaim,
  currentGrant,
  knownGrantsProvider,
} from '../../application/coupon-grants.ts';
import { messageIdentity } from '../../domain/chat-entries.ts';
import { conversationRepositoryProvider, type OutgoingType } from '../../domain/conversation-repository.ts';
import { ConversationCouponGrantMessage } from '../kinds/coupon-grant-message.tsx';
import { ConversationCouponMessage } from '../kinds/coupon-message.tsx';
import { ImageMessage } from '../kinds/image-message.tsx';
import { ConversationServiceItemMessage } from '../kinds/service-item-message.tsx';
import { VideoMessage } from '../kinds/video-message.tsx';
import { useOpenChat } from './chat-context.ts';

interface MessageContentProps {
  message: ConversationMessageModel;
  isMine: boolean;
}

/**
 * The surface is chosen together with the content, so the bubble can be styled without knowing the
 * message type.
 */
interface Drawing {
  readonly surface: CorvaneChatBubbleSurface;
  readonly Content: ComponentType<MessageContentProps>;
}

/**
 * The satisfies clause makes a new outgoing type without an entry here a type error. Components
 * named in the table have to stay function declarations: they stand further down, and a const
 * would be read before it is set.
 */
const drawings = lookupTable<Drawing | 'words'>({
  TEXT: 'words',
  IMAGE: { surface: 'media', Content: ImageMessage },
  VIDEO: { surface: 'media', Content: VideoMessage },
  AUDIO: { surface: 'text', Content: Voice },
  LOCATION: { surface: 'softCard', Content: SharedLocation },
  ORDER: { surface: 'softCard', Content: SharedOrder },
  COUPON_GRANT: { surface: 'media', Content: CouponGrant },
  SERVICE_ITEM: { surface: 'softCard', Content: ServiceItem },
  COUPON: {
    surface: 'card',
    // The coupon component takes only a payload, so this adapts it to the props that the other
    // entries share.
    Content: ({ message }) => <ConversationCouponMessage payload={message.payload} />,
  },
} satisfies Record<OutgoingType | 'COUPON', Drawing | 'words'>);
/**
 * A type that isn't in the table still shows its text, on a card.
 */
const unknown: Drawing = { surface: 'card', Content: ({ message }) => message.content };

/** What the bubble of a message holds: something drawn, or only its words. */
export const drawingOf = ({ type }: ConversationMessageModel) => drawings[type] ?? unknown;

const showFailure = failureToast('加载失败，请稍后重试');

/**
 * The file is asked for through loadPath when the player needs it, not while drawing. A payload
 * without a duration counts as one second.
 */
function Voice({ message, isMine }: MessageContentProps) {
  const media = useValue(chatMediaProvider(message.conversationId));
  return (
    <ChatAudioMessage
      id={messageIdentity(message)}
      loadPath={() => media.path(message, 'm4a')}
      durationSeconds={chatPayloadInt(message.payload, 'durationSeconds') ?? 1}
      isMine={isMine}
    />
  );
}

function SharedLocation({ message: { payload } }: { message: ConversationMessageModel }) {
  const showOnMap = useMapAppPicker();
  const name = chatPayloadText(payload, 'name') ?? '共享位置';
  const open = () => {
    const latitude = chatPayloadDouble(payload, 'latitude');
    const longitude = chatPayloadDouble(payload, 'longitude');
    // Compared with undefined and not by truthiness, because 0 is a valid latitude and longitude.
    // With either one missing, the tap does nothing.
    if (latitude === undefined || longitude === undefined) return;
    void showOnMap({ kind: 'marker', point: { latitude, longitude }, name });
  };
  return <CorvaneChatLocationCard name={name} address={chatPayloadText(payload, 'address')} onOpen={open} />;
}

function SharedOrder({ message }: { message: ConversationMessageModel }) {
  const { conversationId, payload } = message;
  // The app mode only affects how the card looks. Which detail page opens depends on the role that
  // is looked up for this order.
  const { mode } = useOpenChat();
  const providers = useProviders();
  const route = useRoute();
  const open = useAction(async () => {
    const orderId = chatPayloadText(payload, 'orderId');
    if (!orderId) return;
    // The same person may be the customer of one order and the technician of another.
    const role = await providers
      .read(conversationRepositoryProvider)
      .orderViewerRole(conversationId, orderId);
    // Opening takes two steps: the role and the order id give a function, which then navigates.
    // Both belong to the action, so a failure in either shows the same toast and the card stays
    // busy until the page is opened.
    const openDetail = await orderDetailFor(providers, role, orderId);
    await openDetail(route);
  }, showFailure);
  return (
    <CorvaneChatOrderCard
      payload={payload}
      isPaymentReminder={isPaymentReminder(message)}
      isWorker={mode === 'worker'}
      isOpening={open.isBusy}
      onOpen={() => void open.run()}
    />
  );
}

function CouponGrant({ message, isMine }: MessageContentProps) {
  const providers = useProviders();
  const route = useRoute();
  // The payload is what the message carried. Combining it with the known grants lets the card
  // change after a claim without a new message, and the subscription redraws it then.
  const payload = currentGrant(message.payload ?? {}, useValue(knownGrantsProvider));
  const grantId = chatPayloadText(payload, 'grantId') ?? '';
  // The lane goes by grant and not by message, so the card also shows a claim of the same grant
  // that was started elsewhere.
  const isClaiming = useValue(couponGrantClaim.lane(grantId)) !== undefined;
  const claim = useAction(
    async () => {
      // The success message is returned after the claim has resolved. A rejected claim goes to the
      // handler below, which prefers the error's own text to the general one.
      await claimCouponGrant(providers, grantId);
      return { success: '领取成功' };
    },
    (error) => CorvaneToast.error(errorText(error, '领取失败，请稍后重试')),
  );
  const use = useAction(async () => {
    const workerNo = chatPayloadText(payload, 'workerNo');
    // A grant without a worker number is answered with a notice, since there is no page to open.
    if (!workerNo) return { notice: '暂时无法打开该技师资料' };
    // The coupon goes along to the worker's page and may be undefined there.
    await openWorkerDetail(route, workerNo, { couponId: chatPayloadText(payload, 'couponId') });
  });
  return (
    <ConversationCouponGrantMessage
      payload={payload}
      isMine={isMine}
      isClaiming={isClaiming}
      onClaim={() => void claim.run()}
      onUse={() => void use.run()}
    />
  );
}

function ServiceItem({ message, isMine }: MessageContentProps) {
  const { id, conversationId, payload, sender } = message;
  const { mode } = useOpenChat();
  const providers = useProviders();
  const route = useRoute();
  const book = useAction(async () => {
    const { worker, serviceItemId } = await providers
      .read(conversationRepositoryProvider)
      .serviceBooking(conversationId, id);
    // The booking data is fetched at the tap, so the item may no longer be among the worker's
    // services. That ends in a notice, whereas a failed request ends in the toast.
    const service = worker.services.find((offered) => offered.id === serviceItemId);
    if (!service) return { notice: '该技师暂未提供此项目，请选择其他服务' };
    await openBooking(route, { service, worker });
  }, showFailure);
  // Booking is offered to a customer on a message from the other side. In worker mode, or on one's
  // own message, onBook is undefined.
  return (
    <ConversationServiceItemMessage
      payload={payload}
      senderName={sender?.displayName}
      onBook={mode === 'customer' && !isMine ? () => void book.run() : undefined}
      isOpening={book.isBusy}
    />
  );
}
