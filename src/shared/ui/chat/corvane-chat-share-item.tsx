/*
 * Lays out one row of a picker: picture, texts, price and a button that sends it.
 * `CorvaneChatShareItem` knows nothing of where its content comes from.
 * `CorvaneChatOrderPickerItem` turns an order into that content, making readable text of its
 * status and time first, and puts the order number above the row.
 */
import { clsx } from 'clsx';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneCachedImage } from '../images/corvane-cached-image.tsx';
import { CorvanePriceText } from '../text/corvane-price-text.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { FitWidth } from '../text/fit-width.tsx';
import { corvaneChatAppointmentText, corvaneChatOrderStatusLabel } from './corvane-chat-order-card-text.ts';
import styles from './corvane-chat-share-item.module.css';

interface CorvaneChatShareItemProps {
  /**
   * Also decides the fallback icon: "image" where there is an address whose picture can't be
   * shown, "service" where there is none.
   */
  imageUrl: string | undefined;
  imageSize: number;
  /**
   * Is also part of the button's spoken label, so that the buttons of several rows can be told
   * apart by ear.
   */
  title: string;
  /**
   * Left out when it is missing or only spaces, whereas `meta` and `badge` are checked for being
   * empty but not for spaces.
   */
  subtitle?: string | undefined;
  /** A third line. */
  meta?: string;
  /** Lies over the lower edge of the picture. */
  badge?: string;
  priceCents: number;
  onSend: () => void;
  sendTestId: string;
  className?: string | undefined;
}

/** Something that can be sent into a chat. */
export const CorvaneChatShareItem = ({
  imageUrl,
  imageSize,
  title,
  subtitle,
  meta,
  badge,
  priceCents,
  onSend,
  sendTestId,
  className,
}: CorvaneChatShareItemProps) => (
  <div className={clsx(styles.item, className)}>
    <div className={styles.picture}>
      <CorvaneCachedImage
        url={imageUrl}
        width={imageSize}
        height={imageSize}
        fallbackIcon={imageUrl ? 'image' : 'service'}
      />
      {badge && (
        <CorvaneText className={styles.badge} maxLines={1}>
          {badge}
        </CorvaneText>
      )}
    </div>
    <div className={styles.texts}>
      <CorvaneText className={styles.title} maxLines={2}>
        {title}
      </CorvaneText>
      {subtitle?.trim() && (
        <CorvaneText className={styles.subtitle} maxLines={2}>
          {subtitle}
        </CorvaneText>
      )}
      {meta && <span className={styles.meta}>{meta}</span>}
    </div>
    <div className={styles.end}>
      <FitWidth align="end">
        <CorvanePriceText amountCents={priceCents} size="compact" />
      </FitWidth>
      <CorvaneButton
        size="small"
        label="发送"
        semanticLabel={`发送${title}`}
        foregroundColor="background"
        backgroundColor="onSurface"
        onPressed={onSend}
        testId={sendTestId}
      />
    </div>
  </div>
);

interface CorvaneChatOrderPickerItemProps {
  orderNo: string;
  coverImageUrl: string | undefined;
  serviceName: string;
  /**
   * The status code, not a text to show. It becomes the badge on the picture, so `COMPLETED` reads
   * "已完成"; a code without a label reads "订单".
   */
  status: string;
  paidTotalCents: number;
  /** As the backend writes it. */
  appointmentStartAt: string | undefined;
  /**
   * This and `sendTestId` reach the row through the `...send` rest. A prop added here without
   * being taken out by name would go the same way, and the props written after the spread win over
   * it.
   */
  onSend: () => void;
  sendTestId: string;
}

/** An order that can be sent into a chat. */
export const CorvaneChatOrderPickerItem = ({
  orderNo,
  coverImageUrl,
  serviceName,
  status,
  paidTotalCents,
  appointmentStartAt,
  ...send
}: CorvaneChatOrderPickerItemProps) => (
  <>
    <CorvaneText as="p" className={styles.orderNo} maxLines={1}>
      {`订单编号：${orderNo}`}
    </CorvaneText>
    <CorvaneChatShareItem
      {...send}
      className={styles.atTop}
      imageUrl={coverImageUrl}
      imageSize={80}
      title={serviceName}
      subtitle={`预约 ${corvaneChatAppointmentText(appointmentStartAt)}`}
      badge={corvaneChatOrderStatusLabel(status)}
      priceCents={paidTotalCents}
    />
  </>
);
