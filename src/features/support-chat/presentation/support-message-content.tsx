/*
 * Chooses and draws what a message other than a text holds: voice, order, suggested technician,
 * place, request for a place, or else a picture or video. The choice goes by type first and then
 * by the fields that are present, so its order matters. The cards take their data from the entry
 * and read files or open pages only when used; the conversation's id and the choosing of a place
 * come from the open chat's context.
 */
import { SupportOrder, type SupportRecommendation } from '#api/support-chat-models.ts';
import { orderDetailFor } from '#features/order-pages/routes.ts';
import { homeServiceLocationAt } from '#features/service-location/domain/home-service-location.ts';
import { openWorkerDetail } from '#features/workers/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { chatPayloadInt } from '#shared/format/chat-payload.ts';
import { useMapAppPicker } from '#shared/presentation/phone-apps.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChatAudioMessage } from '#shared/ui/chat/chat-audio-message.tsx';
import {
  CorvaneChatLocationCard,
  CorvaneChatLocationRequestCard,
} from '#shared/ui/chat/corvane-chat-location-card.tsx';
import { CorvaneChatOrderCard } from '#shared/ui/chat/corvane-chat-order-card.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { supportChatRepositoryProvider } from '../domain/support-chat-repository.ts';
import type { SupportEntry } from '../domain/support-entries.ts';
import { useOpenSupportChat } from './support-chat-context.ts';
import { SupportMediaMessage } from './support-media-message.tsx';
import styles from './support-message-content.module.css';

/** What the bubble of any message but a text holds. */
export function SupportMessageContent({ entry }: { entry: SupportEntry }) {
  const { type, location, recommendation } = entry.message;
  const { chooseLocation, isBusy } = useOpenSupportChat();
  if (type === 'AUDIO') return <Voice entry={entry} />;
  if (type === 'ORDER') return <SharedOrder entry={entry} />;
  // A recommendation has a location of its own inside. It is asked for before the message's
  // location, so a message with both shows the technician and not a map card.
  if (recommendation) return <Recommendation entry={entry} recommendation={recommendation} />;
  // Goes by the field and not by the type, so a place still on its way, built from a pending
  // message, gets the same card.
  if (location) return <SharedLocation location={location} />;
  if (type === 'LOCATION_REQUEST') {
    return <CorvaneChatLocationRequestCard onChoose={chooseLocation} isBusy={isBusy} />;
  }
  // Whatever matched nothing above is drawn as media, and any type but VIDEO as a picture there. A
  // new type needs its own branch before this line.
  return <SupportMediaMessage entry={entry} />;
}

function Voice({ entry: { key, message, pending } }: { entry: SupportEntry }) {
  const providers = useProviders();
  const { conversationId } = useOpenSupportChat();
  // The row's key serves as the id, as it stays the same when the message is confirmed. A pending
  // recording plays from its attachment's path, a sent one from the path the repository gives.
  // Without a duration in the payload 1 second is passed.
  return (
    <ChatAudioMessage
      id={key}
      loadPath={async () =>
        pending?.attachment?.path ??
        providers.read(supportChatRepositoryProvider).mediaPath(conversationId, message)
      }
      durationSeconds={chatPayloadInt(message.payload, 'durationSeconds') ?? 1}
      isMine={message.senderType === 'CUSTOMER'}
    />
  );
}

function SharedOrder({ entry: { message } }: { entry: SupportEntry }) {
  const providers = useProviders();
  const route = useRoute();
  const open = useAction(async () => {
    // Parsed on tapping and inside the action, so a payload that can't be read ends in the toast
    // instead of breaking the drawing of the chat.
    const { id, workerView } = SupportOrder.fromJson(message.payload);
    // The same order has two detail pages, and `workerView` decides which opens. The page is
    // looked up first and opened on this route after that, so a failure of either step leads to
    // the same toast.
    const openDetail = await orderDetailFor(providers, workerView ? 'worker' : 'customer', id);
    await openDetail(route);
  }, failureToast('暂时无法连接，请稍后重试'));
  return (
    <CorvaneChatOrderCard payload={message.payload} isOpening={open.isBusy} onOpen={() => void open.run()} />
  );
}

function SharedLocation({ location }: { location: NonNullable<SupportEntry['message']['location']> }) {
  const showOnMap = useMapAppPicker();
  const { name, latitude, longitude } = location;
  const open = () => void showOnMap({ kind: 'marker', point: { latitude, longitude }, name });
  return <CorvaneChatLocationCard name={name} onOpen={open} />;
}

interface RecommendationProps {
  entry: SupportEntry;
  recommendation: SupportRecommendation;
}

/** A technician whom the staff suggests, for the place that the customer has sent. */
function Recommendation({ entry, recommendation }: RecommendationProps) {
  const route = useRoute();
  const { workerNo, displayName, avatarUrl, gold, location } = recommendation;
  // The detail page gets the place named in the recommendation, not where the device is now. Its
  // time is that of the message, so opening an old suggestion later still passes the old time.
  const open = () =>
    void openWorkerDetail(route, workerNo, {
      location: homeServiceLocationAt({
        location: {
          location: { latitude: location.latitude, longitude: location.longitude },
          accuracyMeters: 0,
          locationAcquiredAt: entry.message.createdAt,
          place: { poiName: location.name },
        },
      }),
    });
  return (
    <CorvanePressable
      className={styles.recommendation}
      onPressed={open}
      testId="support-worker-recommendation"
    >
      <CorvaneCachedImage
        url={avatarUrl}
        width={64}
        height={64}
        borderRadius="var(--radius-md)"
        fallbackIcon="person"
      />
      <span className={styles.technician}>
        <CorvaneText className={styles.name} maxLines={2}>
          {gold ? `金牌技师 · ${displayName}` : displayName}
        </CorvaneText>
        <CorvaneText variant="secondary">查看技师详情</CorvaneText>
      </span>
      <CorvaneDisclosureArrow size={16} />
    </CorvanePressable>
  );
}
