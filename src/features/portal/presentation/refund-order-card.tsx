/*
 * Draws one order with its status, service, appointment and total, and offers the refund in two
 * places: a button beside the total and a pressable that covers the card. `canRefund` decides on
 * both together, and both call the same `onRefund`. What is drawn comes from
 * `latestCustomerOrderProvider`, with the listed order only as its argument, so status text and
 * refund offer are worked out from the same order.
 */
import { clsx } from 'clsx';
import { useId } from 'react';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { customerRemainingRefundAmountCents } from '#features/orders/domain/customer-after-sale-policy.ts';
import { customerOrderStatus } from '#features/orders/domain/order-status.ts';
import { latestCustomerOrderProvider } from '#features/orders/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import styles from './refund-order-card.module.css';

interface RefundOrderCardProps {
  /**
   * The order as the list holds it. Read `order` in the component instead of this, or the card
   * mixes two states of one order.
   */
  listed: FulfillmentOrderModel;
  /**
   * Called without arguments, so the caller has to bind the order it belongs to.
   */
  onRefund: () => void;
}

/** An order, and the way to its refund while there is money left to ask for. */
export function RefundOrderCard({ listed, onRefund }: RefundOrderCardProps) {
  // Whoever comes back from a refund sees it.
  const order = useValue(latestCustomerOrderProvider(listed));
  // `amount.totalCents` is the total of the order, not the remainder that `canRefund` tests, so
  // the price stays the same figure whether or not a refund is offered.
  const { service, worker, amount } = order;
  const { label, tone } = customerOrderStatus(order);
  // A cancelled order is out whatever its remainder. Otherwise a single remaining cent is enough,
  // while 0 hides both the button and the covering pressable.
  const canRefund = order.status !== 'CANCELLED' && customerRemainingRefundAmountCents(order) > 0;
  // The ref belongs on the content element below. When the flag is set, the amount row gets the
  // stacked style and the button takes its default size and expands; otherwise it is small.
  const [content, isCompact] = useCompactLayout();
  // The covering pressable has no text of its own and takes its accessible name from the service
  // name through this id. Many cards share one page, so a fixed id would occur more than once and
  // label them wrongly.
  const nameId = useId();
  return (
    <CorvaneSurfaceCard padding={16} className={styles.card} testId={`refundOrder-${order.id}`}>
      <div ref={content} className={styles.content}>
        <div className={styles.heading}>
          <CorvaneText variant="secondary">{`订单号：${order.orderNo}`}</CorvaneText>
          <CorvaneStatusText text={label} tone={tone} />
        </div>
        <div className={styles.service}>
          <CorvaneCachedImage
            url={service.coverImageUrl}
            width={64}
            height={64}
            borderRadius={8}
            fallbackIcon="image"
          />
          <div className={styles.texts}>
            <span id={nameId}>
              <CorvaneText variant="itemTitle" maxLines={2}>
                {service.name}
              </CorvaneText>
            </span>
            <CorvaneText color="onSurfaceVariant">{`技师：${worker.displayName}`}</CorvaneText>
            <CorvaneText color="onSurfaceVariant">
              {`${service.durationMinutes}分钟 × ${service.quantity}`}
            </CorvaneText>
          </div>
        </div>
        <div className={styles.appointment}>
          <CorvaneText color="onSurfaceVariant">预约时间</CorvaneText>
          {dateTimeText(order.appointmentStartAt)}
        </div>
        <div className={clsx(styles.amount, isCompact && styles.stacked)}>
          <div>
            <CorvaneText as="p" variant="secondary">
              订单金额
            </CorvaneText>
            <CorvanePriceText amountCents={amount.totalCents} size="compact" />
          </div>
          {canRefund && (
            <CorvaneButton
              size={isCompact ? 'default' : 'small'}
              expand={isCompact}
              label="申请退款"
              onPressed={onRefund}
              className={styles.refund}
            />
          )}
        </div>
      </div>
      {canRefund && <CorvanePressable covers aria-labelledby={nameId} onPressed={onRefund} />}
    </CorvaneSurfaceCard>
  );
}
