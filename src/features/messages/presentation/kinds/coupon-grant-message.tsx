/*
 * Shows a coupon grant from the payload of its message and offers the customer at most one action,
 * to claim it or to use it. The payload's status and deadlines first give the status that counts
 * now; the action, the look of an ended card and the closing label all follow from it and from
 * `isMine`. The card changes nothing itself: it calls back, and the claim's progress returns as
 * `isClaiming`.
 */
import { clsx } from 'clsx';
import type { JsonObject } from '#api/json/index.ts';
import { customerCouponText } from '#features/coupon/domain/coupon-texts.ts';
import { couponDeadlineReachedProvider } from '#features/coupon/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { chatPayloadDate, chatPayloadInt, chatPayloadText } from '#shared/format/chat-payload.ts';
import { couponRateNumber, yuanFigures } from '#shared/format/money.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './coupon-grant-message.module.css';
import { chatCouponEndText, chatCouponTitle, couponThresholdText } from './coupon-message.tsx';

interface ConversationCouponGrantMessageProps {
  payload: JsonObject;
  /** The technician who gave it away looks at it. */
  isMine: boolean;
  /**
   * While this is true neither the card's ground nor its button has a handler, so a second press
   * does nothing.
   */
  isClaiming: boolean;
  onClaim: () => void;
  /** Leads to the technician with whom the coupon counts. */
  onUse: () => void;
}

/** A coupon that a technician offers to the customer of the chat. */
export function ConversationCouponGrantMessage({
  payload,
  isMine,
  isClaiming,
  onClaim,
  onUse,
}: ConversationCouponGrantMessageProps) {
  // Goes through the hook instead of the bare payload, so that a card left on the screen loses its
  // action when the deadline passes.
  const status = useGrantStatus(payload);
  const givenName = chatPayloadText(payload, 'name');
  // `||` and not `??`, so that an empty name gets the general word too.
  const name = (isMine ? givenName : customerCouponText(givenName)) || '优惠券';
  const title = chatCouponTitle(name, payload);
  const threshold = couponThresholdText(chatPayloadInt(payload, 'minimumServiceAmountCents'));
  // Days counted from receipt win: the fixed end date shows only where the payload has no number
  // of days.
  const days = chatPayloadInt(payload, 'validDaysAfterReceipt');
  const end = chatPayloadDate(payload, 'validUntil');

  const canClaim = !isMine && status === 'PENDING_CLAIM';
  // Using the coupon leads to the technician, so without a `workerNo` a claimed grant shows its
  // status in place of the button.
  const canUse = !isMine && status === 'CLAIMED' && chatPayloadText(payload, 'workerNo') !== undefined;
  // One status can't satisfy both conditions. Without an action the card shows the status label
  // instead.
  const action = canClaim ? onClaim : canUse ? onUse : undefined;
  // A missing or unknown status doesn't count as over.
  const isOver = status !== undefined && ended.has(status);
  return (
    <div className={clsx(styles.card, isOver && styles.over, action && styles.withAction)}>
      {action && (
        <CorvanePressable
          className={styles.ground}
          semanticLabel={canClaim ? `领取${name}` : `查看技师并使用${name}`}
          onPressed={isClaiming ? undefined : action}
        />
      )}
      <div className={styles.texts}>
        <div className={styles.worth}>
          <Discount payload={payload} />
          <span>{threshold}</span>
        </div>
        {title && title !== threshold && <CorvaneText>{title}</CorvaneText>}
        {days !== undefined ? (
          <span className={styles.line}>有效期{days}天</span>
        ) : (
          end && <span className={styles.line}>{chatCouponEndText(end)}</span>
        )}
        <span className={styles.line}>仅限预约本技师服务</span>
      </div>
      {action ? (
        <CorvaneButton
          size="compact"
          foregroundColor="#ffffff"
          backgroundColor="danger"
          label={canUse ? '去使用' : isClaiming ? '领取中…' : '立即领取'}
          onPressed={isClaiming ? undefined : action}
          className={styles.action}
          testId="couponGrantAction"
        />
      ) : (
        <span className={styles.status}>{statusLabel(status, isMine)}</span>
      )}
    </div>
  );
}

const ended: ReadonlySet<string> = new Set(['CANCELLED', 'EXPIRED', 'TEMPLATE_INACTIVE']);

/** For a grant whose status ends by no deadline. */
const never = new Date(8.64e15);

/** A grant expires by itself while somebody looks at it. */
function useGrantStatus(payload: JsonObject) {
  // An open grant ends when its claim period does, or at `validUntil` if it has none; a claimed
  // one ends at `validUntil`. With a claim period to 3 May and validity to 31 May, an unclaimed
  // grant expires on 3 May and a claimed one on 31 May.
  const status = chatPayloadText(payload, 'status');
  const end = chatPayloadDate(payload, 'validUntil');
  const deadline =
    status === 'PENDING_CLAIM'
      ? (chatPayloadDate(payload, 'claimExpiresAt') ?? end)
      : status === 'CLAIMED'
        ? end
        : undefined;
  // A hook can't be skipped, so a status without a deadline asks about the latest time a `Date`
  // can hold. A cancelled grant thus keeps its own status and doesn't turn into an expired one.
  const isOver = useValue(couponDeadlineReachedProvider(deadline ?? never));
  return isOver ? 'EXPIRED' : status;
}

/**
 * The last line also catches a missing or unknown status. Customers see it in just that case,
 * since a pending grant gives them the button.
 */
function statusLabel(status: string | undefined, isMine: boolean) {
  if (status === 'CLAIMED') return isMine ? '用户已领取' : '已领取';
  if (status === 'CANCELLED') return '已撤回';
  if (status === 'EXPIRED') return '已过期';
  if (status === 'TEMPLATE_INACTIVE') return '活动已停止';
  return isMine ? '待用户领取' : '待领取';
}

/**
 * Whatever isn't `PERCENTAGE`, a missing type included, shows as an amount in yuan.
 */
function Discount({ payload }: { payload: JsonObject }) {
  const isRate = chatPayloadText(payload, 'discountType') === 'PERCENTAGE';
  // 10,000 basis points are 100%, the fallback for a rate that the payload lacks.
  const rate = chatPayloadInt(payload, 'discountRateBasisPoints') ?? 10_000;
  return (
    <span className={styles.discount}>
      {!isRate && '¥'}
      <strong>
        {isRate
          ? couponRateNumber(rate)
          : yuanFigures(chatPayloadInt(payload, 'fixedAmountCents') ?? 0, 'even')}
      </strong>
      {isRate && '折'}
    </span>
  );
}
