/*
 * Shows an order inside a chat, either as a shared order or as a reminder to pay.
 * `CorvaneChatOrderCard` picks the layout, and both layouts are put together from the same small
 * parts. Each part reads its own fields from the message's payload and copes by itself when one is
 * absent, so a card still appears for an incomplete payload. The card and its button both call
 * `onOpen`.
 */
import { clsx } from 'clsx';
import type { JsonObject } from '#api/json/index.ts';
import { chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneCachedImage } from '../images/corvane-cached-image.tsx';
import { CorvanePriceText } from '../text/corvane-price-text.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { FitWidth } from '../text/fit-width.tsx';
import card from './corvane-chat-card.module.css';
import { CorvaneChatCard } from './corvane-chat-card.tsx';
import styles from './corvane-chat-order-card.module.css';
import { corvaneChatAppointmentText, corvaneChatOrderStatusLabel } from './corvane-chat-order-card-text.ts';

interface CorvaneChatOrderCardProps {
  /** What the message says of its order. */
  payload: JsonObject | undefined;
  /** The platform reminds the customer to pay. */
  isPaymentReminder?: boolean;
  /** A technician looks at it. */
  isWorker?: boolean;
  /** Its page is on its way. */
  isOpening?: boolean;
  /**
   * Given to the card's tap and to its button alike. `isOpening` changes only the button, so it
   * doesn't by itself keep the card from being tapped again.
   */
  onOpen: () => void;
}

/** An order in a chat. */
export const CorvaneChatOrderCard = ({ isPaymentReminder, ...props }: CorvaneChatOrderCardProps) =>
  isPaymentReminder ? <PaymentReminder {...props} /> : <SharedOrder {...props} />;

/**
 * Looks the same to a customer and a technician: `isWorker` is read only by the reminder.
 */
function SharedOrder({ payload, isOpening, onOpen }: CorvaneChatOrderCardProps) {
  return (
    <CorvaneChatCard onTap={onOpen}>
      <div className={card.headline}>
        <ServiceName payload={payload} className={card.title} />
        <CorvaneText className={card.quiet}>
          {corvaneChatOrderStatusLabel(chatPayloadText(payload, 'status'))}
        </CorvaneText>
      </div>
      <div className={card.divider} />
      <div className={clsx(card.row, card.wrapping)}>
        <Thumbnail payload={payload} />
        <div className={card.column}>
          <PriceAndDuration payload={payload} />
          <Appointment payload={payload} />
        </div>
        <OpenButton label="立即查看" isOpening={isOpening} onOpen={onOpen} />
      </div>
    </CorvaneChatCard>
  );
}

/**
 * The technician is told that the customer has been reminded, while the customer gets the reminder
 * itself, with the technician's name in it. The text style and the button differ with the reader
 * too; picture, service, price and time are the same for both.
 */
function PaymentReminder({ payload, isWorker = false, isOpening, onOpen }: CorvaneChatOrderCardProps) {
  return (
    <CorvaneChatCard onTap={onOpen}>
      <CorvaneText
        as="p"
        className={isWorker ? styles.remindedText : card.title}
        testId="chatPaymentReminderText"
      >
        {isWorker
          ? '澜栖汇小助手已提醒客户支付'
          : reminderText(chatPayloadText(payload, 'workerDisplayName'))}
      </CorvaneText>
      <div className={card.divider} />
      <div className={card.row}>
        <div className={styles.picture}>
          <Thumbnail payload={payload} />
          <CorvaneText className={styles.pictureStatus} maxLines={1} testId="chatOrderThumbnailStatus">
            {corvaneChatOrderStatusLabel(chatPayloadText(payload, 'status'))}
          </CorvaneText>
        </div>
        <div className={card.column}>
          <ServiceName payload={payload} className={card.subtitle} testId="chatPaymentReminderServiceName" />
          <PriceAndDuration payload={payload} />
        </div>
      </div>
      <div className={clsx(card.row, card.wrapping, styles.foot)}>
        <Appointment payload={payload} />
        <OpenButton
          label={isWorker ? '查看订单' : '立即查看'}
          isQuiet={isWorker}
          isOpening={isOpening}
          onOpen={onOpen}
          testId="chatPaymentReminderAction"
        />
      </div>
    </CorvaneChatCard>
  );
}

function reminderText(workerName = '') {
  // Adds the job title only where the name doesn't already end with it: "小兰" becomes "小兰技师", and
  // "小兰技师" stays as it is, not "小兰技师技师".
  const name = workerName.endsWith('技师') ? workerName : `${workerName}技师`;
  return `您还有一笔订单待支付，${name}期待为您服务哦～`;
}

interface PartProps {
  payload: JsonObject | undefined;
}

const Thumbnail = ({ payload }: PartProps) => (
  <CorvaneCachedImage
    url={chatPayloadText(payload, 'serviceCoverImageUrl')}
    width={80}
    height={80}
    borderRadius="var(--radius-sm)"
    fallbackIcon="receipt"
    testId="chatOrderThumbnail"
  />
);

/**
 * The class comes from the card, because the name is the title of a shared order but only a
 * subtitle in a reminder.
 */
const ServiceName = ({ payload, className, testId }: PartProps & { className?: string; testId?: string }) => (
  <CorvaneText className={className} maxLines={2} testId={testId}>
    {chatPayloadText(payload, 'serviceName') ?? '服务订单'}
  </CorvaneText>
);

function PriceAndDuration({ payload }: PartProps) {
  // Compared with `undefined` below rather than tested for truth, so an order that cost 0 cents
  // still shows its price. Price and duration are left out independently of each other.
  const cents = chatPayloadInt(payload, 'paidTotalCents');
  const minutes = chatPayloadInt(payload, 'durationMinutes');
  return (
    <>
      {cents !== undefined && (
        <FitWidth>
          <CorvanePriceText amountCents={cents} size="compact" trimTrailingZeros />
        </FitWidth>
      )}
      {minutes !== undefined && <span className={card.quiet}>{minutes}分钟</span>}
    </>
  );
}

/**
 * This line doesn't vanish without a time: a missing or unreadable moment is shown as "预约时间待确认".
 */
const Appointment = ({ payload }: PartProps) => (
  <CorvaneText className={card.quiet} maxLines={2}>
    {corvaneChatAppointmentText(chatPayloadText(payload, 'appointmentStartAt'))}
  </CorvaneText>
);

interface OpenButtonProps {
  label: string;
  isQuiet?: boolean;
  /**
   * The key is required though its value may be `undefined`, so a card that forgets to pass it on
   * fails the type check.
   */
  isOpening: boolean | undefined;
  onOpen: () => void;
  testId?: string;
}

/**
 * Quiet swaps the red button for one in the theme's text colour, as the technician sees it in a
 * reminder. While `isOpening` is true, the button shows that it is loading.
 */
const OpenButton = ({ label, isQuiet = false, isOpening, onOpen, testId }: OpenButtonProps) => (
  <CorvaneButton
    size="compact"
    label={label}
    foregroundColor={isQuiet ? 'surface' : '#ffffff'}
    backgroundColor={isQuiet ? 'textPrimary' : 'danger'}
    loading={isOpening}
    onPressed={onOpen}
    className={card.action}
    testId={testId}
  />
);
