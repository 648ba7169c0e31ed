/*
 * Shows the draft of a booking as a card of rows and hands each tap to the parent; it keeps no
 * state of its own. Most rows are an OptionRow with a label, a value and an arrow, while the way
 * of travel is chosen in place between radio buttons. Small functions turn the fare and the
 * coupons into the text of their rows, each testing loading and failure before it reads a result.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { dayOf, weekdayText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneWorkerAvatar } from '#shared/ui/account/corvane-worker-avatar.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import type { BookingState } from '../application/booking-controller.ts';
import { bookingTransitAvailable, shortDate } from '../domain/booking-time-rules.ts';
import { isBeingLoaded } from '../domain/customer-booking-draft.ts';
import styles from './booking-options-card.module.css';

interface BookingOptionsCardProps {
  booking: BookingState;
  /** The customer has asked for the fare again after it failed. */
  isFareAskedAgain: boolean;
  onWorker: () => void;
  onTime: () => void;
  onTravelMode: (mode: string) => void;
  /**
   * Called on each tap of the fare row, whatever state the fare is in; the parent decides whether
   * that retries, explains or does nothing.
   */
  onFare: () => void;
  onCoupon: () => void;
  onRemark: () => void;
}

/** Everything about a visit that can be chosen, a row each. */
export function BookingOptionsCard({
  booking,
  isFareAskedAgain,
  onWorker,
  onTime,
  onTravelMode,
  onFare,
  onCoupon,
  onRemark,
}: BookingOptionsCardProps) {
  const { draft } = booking;
  // The start time alone decides whether the time row is filled: without it the date is not shown
  // either. A remark of several lines is folded into one for its row, so a line break with the
  // spaces around it becomes one space; the draft keeps the remark as written.
  const { worker, date, startTime, customerRemark } = draft;
  return (
    <CorvaneSurfaceCard className={clsx(useTextScale() > 1.3 && styles.large)}>
      <CorvaneDividedRows>
        <OptionRow label="服务技师" isEmpty={!worker} onTap={onWorker} testId="bookingWorkerSelector">
          {worker ? (
            <span className={styles.worker}>
              <CorvaneText maxLines={1}>{worker.displayName}</CorvaneText>
              <CorvaneWorkerAvatar imageUrl={worker.avatarUrl} radius={20} />
            </span>
          ) : (
            '请选择'
          )}
        </OptionRow>
        <OptionRow label="服务时间" isEmpty={!startTime} onTap={onTime} testId="bookingTimeSelector">
          {startTime ? `${shortDate(date)} ${weekdayText(dayOf(date))} ${startTime}` : '请选择'}
        </OptionRow>
        <TravelModeSelector
          selected={draft.travelMode}
          supported={worker?.supportedTravelModes ?? ['TAXI', 'TRANSIT']}
          isTransitAvailable={bookingTransitAvailable(startTime)}
          onChanged={onTravelMode}
        />
        <OptionRow
          label="预计出行费"
          {...fareText(booking, isFareAskedAgain)}
          onTap={onFare}
          testId="bookingFareDetailsRow"
        />
        <OptionRow label="优惠券" {...couponText(booking)} onTap={onCoupon} testId="bookingCouponValue" />
        <OptionRow label="订单备注" isEmpty={!customerRemark} onTap={onRemark} testId="bookingRemark">
          <CorvaneText maxLines={1}>
            {customerRemark.replace(/\s*\n\s*/g, ' ') || '请填写您的要求'}
          </CorvaneText>
        </OptionRow>
      </CorvaneDividedRows>
    </CorvaneSurfaceCard>
  );
}

/**
 * The children are often spread in from fareText or couponText, which return them together with
 * isEmpty so that a text and its look cannot drift apart.
 */
interface OptionRowProps {
  label: string;
  children: ReactNode;
  /** Nothing is chosen or known yet. */
  isEmpty: boolean;
  onTap: () => void;
  testId: string;
}

/**
 * A plain string is wrapped in CorvaneText here. Other nodes go in as they are, so a caller can
 * set its own line limit or put a picture beside the text.
 */
const OptionRow = ({ label, children, isEmpty, onTap, testId }: OptionRowProps) => (
  <CorvanePressable className={styles.row} onPressed={onTap} testId={testId}>
    <span className={styles.texts}>
      <span className={styles.label}>{label}</span>
      <span className={clsx(styles.value, isEmpty && styles.empty)}>
        {typeof children === 'string' ? <CorvaneText>{children}</CorvaneText> : children}
      </span>
    </span>
    <CorvaneDisclosureArrow size={20} />
  </CorvanePressable>
);

function fareText({ fare }: BookingState, isAskedAgain: boolean) {
  if (!fare) return { isEmpty: true, children: '选择服务技师和时间后计算' };
  // A repeated request is tested before the error, because the fare may still hold the old failure
  // while the retry runs. Below the error test, the row would go on asking for a tap.
  if (isBeingLoaded(fare) || isAskedAgain) return { isEmpty: true, children: '正在计算' };
  // This tests the estimate and not its amount, so a free trip of 0 cents passes and is shown as a
  // price.
  if (fare.hasError || !fare.value) return { isEmpty: true, children: '计算失败，点击重试' };
  return { isEmpty: false, children: yuanText(fare.value.totalFareCents, 'even') };
}

/**
 * A chosen coupon takes precedence over the count of usable ones, and without an estimate it is
 * shown as a discount of 0. Only loading is styled as empty; a failure, a discount and even a
 * count of 0 keep the look of a filled row.
 */
function couponText({ coupons, usableCoupons, coupon }: BookingState) {
  if (isBeingLoaded(coupons)) return { isEmpty: true, children: '加载中' };
  if (coupons.hasError) return { isEmpty: false, children: '加载失败，点击重试' };
  if (coupon) return { isEmpty: false, children: `-${yuanText(coupon.estimatedDiscountCents ?? 0, 'even')}` };
  const count = usableCoupons.length;
  return { isEmpty: false, children: count > 0 ? `${count} 张可用` : '暂无可用' };
}

interface TravelModeSelectorProps {
  selected: string;
  /**
   * Without a worker the card passes both modes, so the customer can choose how to travel before
   * choosing who comes.
   */
  supported: readonly string[];
  isTransitAvailable: boolean;
  onChanged: (mode: string) => void;
}

/**
 * Two different rules apply to a mode. One that the worker does not support is left out, while
 * public transport that is supported but not available at the start time stays visible, without a
 * press handler.
 */
function TravelModeSelector({ selected, supported, isTransitAvailable, onChanged }: TravelModeSelectorProps) {
  // The order on screen is the order here, whatever the order in supported. A mode that is
  // supported but missing from this list is not shown.
  const modes = [
    { mode: 'TAXI', label: '出租车', isEnabled: true },
    { mode: 'TRANSIT', label: '公交 / 地铁', isEnabled: isTransitAvailable },
  ].filter(({ mode }) => supported.includes(mode));
  return (
    <div className={clsx(styles.row, styles.texts)}>
      <span className={styles.label}>出行方式</span>
      <div className={styles.modes} role="radiogroup" aria-label="出行方式">
        {modes.map(({ mode, label, isEnabled }) => (
          <CorvanePressable
            key={mode}
            className={clsx(styles.mode, !isEnabled && styles.disabled)}
            onPressed={isEnabled ? () => onChanged(mode) : undefined}
            role="radio"
            aria-checked={mode === selected}
          >
            <CorvaneSelectionIndicator selected={mode === selected} enabled={isEnabled} size={18} />
            {label}
          </CorvanePressable>
        ))}
      </div>
    </div>
  );
}
