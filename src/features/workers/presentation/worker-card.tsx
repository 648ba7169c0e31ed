/*
 * Draws one technician's row in the list, from what the list already knows about them. The card
 * has two separate actions: a press on its surface calls `onOpen`, and the button runs `onOrder`
 * through `useAction`. Distance and work status decide together whether the button works, while
 * the card itself can be pressed in any state. The switch for reviews governs both the rating row
 * and the quoted review.
 */
import { clsx } from 'clsx';
import { Fragment } from 'react';
import type { ServicePlace } from '#api/customer-workers-api.ts';
import type { CustomerWorkerAvailableSlotModel, CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { todayProvider } from '#shared/application/today.ts';
import { dayOf, daysBetween } from '#shared/format/dates.ts';
import { CorvaneAvatarPlaceholder } from '#shared/ui/account/corvane-avatar-placeholder.tsx';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneRowFace } from '#shared/ui/images/corvane-row-face.tsx';
import { CorvaneRowImage } from '#shared/ui/images/corvane-row-image.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneWorkerBadge } from './corvane-worker-badge.tsx';
import styles from './worker-card.module.css';
import { WorkerTravelText } from './worker-travel-text.tsx';

interface WorkerCardProps {
  worker: CustomerWorkerModel;
  /** Where the technician is wanted. */
  place: ServicePlace;
  onOpen: (worker: CustomerWorkerModel) => void;
  /** An action of `useAction`: the button can't be pressed again before it is done. */
  onOrder: (worker: CustomerWorkerModel) => Promise<unknown>;
  /** `选择` in place of `立即预约`. */
  isPicker: boolean;
}

/** A technician in the list of those near by. */
export function WorkerCard({ worker, place, onOpen, onOrder, isPicker }: WorkerCardProps) {
  const { displayName, withinServiceArea, badges } = worker;
  const areReviewsEnabled = useValue(reviewsEnabledProvider);
  // A name of blanks only leaves out its line.
  const serviceCenterName = worker.serviceCenterName?.trim();
  return (
    <CorvaneSurfaceCard className={styles.card} testId={`workerCard_${worker.workerNo}`}>
      <CorvanePressable
        className={styles.open}
        semanticLabel={displayName}
        onPressed={() => onOpen(worker)}
      />
      <div className={styles.content}>
        <CorvaneRowImage
          url={worker.avatarUrl}
          className={styles.photo}
          fallback={<CorvaneAvatarPlaceholder />}
        />
        <div className={styles.details}>
          <div className={styles.nameRow}>
            <CorvaneText as="h2" maxLines={1} className={styles.name}>
              {displayName}
            </CorvaneText>
            <Availability worker={worker} />
          </div>
          {areReviewsEnabled && <Rating worker={worker} />}
          {serviceCenterName && (
            <CorvaneText maxLines={1} className={styles.fact}>
              {serviceCenterName}
            </CorvaneText>
          )}
          {withinServiceArea ? (
            <div className={styles.fact}>
              <WorkerTravelText
                worker={worker}
                place={place}
                describe={(distance, minutes) => (
                  <>
                    <span>距您{distance}</span> <span>驾车预计{minutes}分钟</span>
                  </>
                )}
              />
            </div>
          ) : (
            <span className={styles.tooFar}>
              <CorvaneIcon icon="location" size={12} />
              超出服务范围
            </span>
          )}
          {badges.length > 0 && (
            <div className={styles.badges}>
              {badges.slice(0, 3).map(({ code, label }) => (
                <CorvaneWorkerBadge key={code} label={label} />
              ))}
            </div>
          )}
        </div>
      </div>
      <div className={styles.actions}>
        <SocialProof worker={worker} withReview={areReviewsEnabled} />
        <OrderButton worker={worker} isPicker={isPicker} onOrder={onOrder} />
      </div>
    </CorvaneSurfaceCard>
  );
}

/**
 * Shared by the status beside the name and the button, so both give the same reason.
 */
const stopped = { busy: '忙碌中', offline: '休息中' } as const;

/**
 * In a picker only the label differs; the same obstacles hold.
 */
function OrderButton({
  worker,
  isPicker,
  onOrder,
}: Pick<WorkerCardProps, 'worker' | 'isPicker' | 'onOrder'>) {
  const order = useAction(() => onOrder(worker));
  const { withinServiceArea, workStatus } = worker;
  // If this is false, the button has no handler. It also loses the handler while an order is
  // running, but then keeps its label.
  const isBookable = withinServiceArea && workStatus === 'available';
  // Distance goes first: someone offline and too far away shows 超出范围. Without an obstacle this is
  // false, and the button takes its usual label.
  const obstacle = !withinServiceArea ? '超出范围' : workStatus !== 'available' && stopped[workStatus];
  return (
    // A tap beside a small button means the button, not the card.
    <div className={styles.order}>
      <CorvaneInlineActionButton
        label={obstacle || (isPicker ? '选择' : '立即预约')}
        outlined={!isBookable}
        onPressed={isBookable && !order.isBusy ? order.run : undefined}
      />
    </div>
  );
}

/** Whether the technician works, and the first free time of the next three days. */
function Availability({ worker: { workStatus, firstAvailableSlot } }: { worker: CustomerWorkerModel }) {
  // A technician who isn't available shows that and no free time, even if a slot is there.
  if (workStatus !== 'available') {
    return <span className={clsx(styles.status, styles[workStatus])}>{stopped[workStatus]}</span>;
  }
  return firstAvailableSlot ? <FirstSlot slot={firstAvailableSlot} /> : null;
}

function FirstSlot({ slot: { date, startTime } }: { slot: CustomerWorkerAvailableSlotModel }) {
  const daysAhead = daysBetween(dayOf(useValue(todayProvider)), date);
  // With today the 10th, a slot on the 12th is 2 days ahead and reads 后. For a later day, or one
  // gone by, the list has no word and nothing is shown.
  const day = ['今', '明', '后'][daysAhead];
  if (!day) return null;
  return (
    <span className={clsx(styles.slot, daysAhead === 0 && styles.today)}>
      <span className={styles.day}>{day}</span>
      <span className={styles.time}>{startTime}可约</span>
    </span>
  );
}

function Rating({ worker }: { worker: CustomerWorkerModel }) {
  // A missing rating counts as 0, which the row shows as 5.0; a rating of 4.86 reads 4.9.
  const { averageRating = 0, reviewCount, orderCountDisplay } = worker;
  // Parts that don't apply are false or undefined, and the filter takes them out. The review count
  // needs a rating above 0 as well, while the number of orders stands on its own.
  const facts = [
    averageRating > 0 && reviewCount > 0 && `好评 ${reviewCount}`,
    orderCountDisplay &&
      orderCountDisplay.count > 0 &&
      `${orderCountDisplay.label}${roundedCount(orderCountDisplay.count)}`,
  ].filter((fact) => typeof fact === 'string');
  return (
    <div className={clsx(styles.fact, styles.ratingRow)}>
      <span className={styles.star} role="img" aria-label="评分" />
      <span className={styles.rating}>{(averageRating > 0 ? averageRating : 5).toFixed(1)}</span>
      {facts.map((fact) => (
        <Fragment key={fact}>
          <span>{fact}</span>{' '}
        </Fragment>
      ))}
    </div>
  );
}

/** 37 is `30+`, 1234 is `1200+`. */
function roundedCount(count: number) {
  if (count < 10) return String(count);
  // Rounded down, so the number before the plus is never too high: 10 is `10+`, 99 is `90+`, 100
  // is `100+`. Below 10 the count is exact.
  const step = count < 100 ? 10 : 100;
  return `${Math.floor(count / step) * step}+`;
}

/** Three followers, and what one customer wrote. */
function SocialProof({ worker, withReview }: { worker: CustomerWorkerModel; withReview: boolean }) {
  // False with reviews off, and blank text counts as none; either way the line about followers
  // stands in.
  const review = withReview && worker.featuredReview?.trim();
  // Three faces are drawn even with fewer followers; the missing ones get an undefined address.
  return (
    <div className={styles.proof}>
      <span className={styles.followers}>
        {[0, 1, 2].map((place) => (
          <CorvaneRowFace key={place} url={worker.followerAvatarUrls[place]} className={styles.follower} />
        ))}
      </span>
      <CorvaneText maxLines={1} semanticsLabel={review ? `精选五星评价：${review}` : undefined}>
        {review ? `“${review}”` : '等人近期在关注Ta'}
      </CorvaneText>
    </div>
  );
}
