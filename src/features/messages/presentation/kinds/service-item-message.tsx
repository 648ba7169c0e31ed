/*
 * Turns the payload of a chat message into a card with an invitation line, a picture, a name, a
 * price and a duration. Each field is read from the payload on its own: a missing price or
 * duration drops out of the card, while a missing name gets a general label. The booking callback
 * serves both the whole card and the button, so without it there is no button and a tap has
 * nothing to run.
 */
import { clsx } from 'clsx';
import type { JsonObject } from '#api/json/index.ts';
import { chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import card from '#shared/ui/chat/corvane-chat-card.module.css';
import { CorvaneChatCard } from '#shared/ui/chat/corvane-chat-card.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './service-item-message.module.css';

interface ConversationServiceItemMessageProps {
  /**
   * May be undefined, so whatever is read from it has to be treated as optional.
   */
  payload: JsonObject | undefined;
  /**
   * Undefined becomes an empty string, and the invitation line then begins straight with 邀您.
   */
  senderName: string | undefined;
  /** Only customers book. */
  onBook: (() => void) | undefined;
  /**
   * While true, the card loses its tap handler and the button shows that it is loading.
   */
  isOpening: boolean;
}

/** A service that a technician recommends to the customer. */
export function ConversationServiceItemMessage({
  payload,
  senderName = '',
  onBook,
  isOpening,
}: ConversationServiceItemMessageProps) {
  // Compared with undefined below instead of tested for truth, so a price of 0 is still drawn.
  const priceCents = chatPayloadInt(payload, 'priceCents');
  // Follows the same rule as the price: 60 reads 60分钟, and 0 would read 0分钟 instead of vanishing.
  const minutes = chatPayloadInt(payload, 'durationMinutes');
  return (
    <CorvaneChatCard onTap={isOpening ? undefined : onBook}>
      <CorvaneText as="p" className={card.title} maxLines={2}>
        {`${senderName.trim()}邀您放松一下～`}
      </CorvaneText>
      <CorvaneText as="p" className={clsx(card.quiet, styles.invitation)}>
        {'给自己一点时间，好好放松。\n选个时间，让疲惫慢慢散去。'}
      </CorvaneText>
      <div className={card.divider} />
      <div className={card.row}>
        <CorvaneCachedImage
          url={chatPayloadText(payload, 'coverImageUrl')}
          width={80}
          height={80}
          borderRadius="var(--radius-sm)"
          fallbackIcon="image"
        />
        <div className={card.column}>
          <CorvaneText className={card.subtitle} maxLines={2}>
            {chatPayloadText(payload, 'name') ?? '服务项目'}
          </CorvaneText>
          <div className={clsx(card.row, card.wrapping, styles.offer)}>
            <div className={card.column}>
              {priceCents !== undefined && (
                <FitWidth>
                  <CorvanePriceText amountCents={priceCents} size="compact" trimTrailingZeros />
                </FitWidth>
              )}
              {minutes !== undefined && <span className={card.quiet}>{minutes}分钟</span>}
            </div>
            {onBook && (
              <CorvaneButton
                size="compact"
                label="去预约"
                foregroundColor="#ffffff"
                backgroundColor="danger"
                loading={isOpening}
                onPressed={onBook}
                className={card.action}
              />
            )}
          </div>
        </div>
      </div>
    </CorvaneChatCard>
  );
}
