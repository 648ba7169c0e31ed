/*
 * Draws one technician as a card on the home, with a skeleton for the time before. The card's
 * ground and its action button share one onOpen, but the button works only for somebody who is
 * free and within the service area. The line about rating, reviews and experience is built by
 * reputation, a plain function that can be tested without rendering. Whether reviews are enabled
 * governs both that line and the star beside it.
 */
import type { ServicePlace } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import star from '#assets/images/tech-detail-star-filled.svg';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { WorkerTravelText } from '#features/workers/views.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAvatarPlaceholder } from '#shared/ui/account/corvane-avatar-placeholder.tsx';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { tokens } from '#shared/ui/theme/theme.ts';
import styles from './home-worker-tile.module.css';

interface HomeWorkerTileProps {
  worker: CustomerWorkerModel;
  /** Where the technician is wanted. */
  place: ServicePlace | undefined;
  onOpen: () => void;
}

/** A technician on the home. The list of all technicians says more about each. */
export function HomeWorkerTile({ worker, place, onOpen }: HomeWorkerTileProps) {
  // A missing rating counts as 0, the same default as in reputation, so the star and the score
  // appear under the same condition.
  const { workerNo, displayName, averageRating = 0, services } = worker;
  const areReviewsEnabled = useValue(reviewsEnabledProvider);
  // At most two names fit the card. With no services the joined text is empty, and the fallback
  // text takes its place.
  const serviceNames = services.slice(0, 2).map(({ name }) => name);
  // The pressable ground is an empty sibling with the technician's name as its label, not a
  // wrapper, so the action button isn't nested inside another press target.
  return (
    <CorvaneSurfaceCard className={styles.tile} testId={`homeWorkerTile_${workerNo}`}>
      <CorvanePressable className={styles.ground} semanticLabel={displayName} onPressed={onOpen} />
      <CorvaneCachedImage
        url={worker.avatarUrl}
        width={96}
        height={120}
        borderRadius={tokens.radiusSm}
        placeholder={<CorvaneAvatarPlaceholder />}
        errorWidget={<CorvaneAvatarPlaceholder />}
      />
      <div className={styles.facts}>
        <CorvaneText as="h3" maxLines={1} className={styles.name}>
          {displayName}
        </CorvaneText>
        <div className={styles.reputation}>
          {areReviewsEnabled && averageRating > 0 && <img src={star} width={14} height={14} alt="" />}
          <CorvaneFacts text={reputation(worker, areReviewsEnabled)} />
        </div>
        <CorvaneFacts text={serviceNames.join(' · ') || '暂无服务项目'} />
        <div className={styles.end}>
          <CorvaneText testId={`homeWorkerDrivingDistance_${workerNo}`}>
            {worker.withinServiceArea ? (
              <WorkerTravelText worker={worker} place={place} describe={(distance) => `距您${distance}`} />
            ) : (
              '超出服务范围'
            )}
          </CorvaneText>
          <Action worker={worker} onOpen={onOpen} />
        </div>
      </div>
    </CorvaneSurfaceCard>
  );
}

/** `4.9分 · 128条评价 · 6年经验` */
export function reputation(
  { averageRating = 0, reviewCount, yearsExperience }: CustomerWorkerModel,
  areReviewsEnabled: boolean,
) {
  // Exactly 0 reviews marks the score as a default: a rating of 5 gives 默认5.0分. toFixed works on
  // the stored binary number, so 4.85, which lies slightly below its decimal form, becomes 4.8 and
  // not 4.9.
  const score = `${reviewCount === 0 ? '默认' : ''}${averageRating.toFixed(1)}分`;
  // Parts that don't apply are false and get filtered out before joining, so no separator is left
  // over. The last part is always a text, so the line is never empty. Zero years is a known value
  // and reads 0年经验; only undefined gives 平台认证.
  return [
    areReviewsEnabled && (averageRating > 0 ? score : '新技师'),
    areReviewsEnabled && reviewCount > 0 && `${reviewCount}条评价`,
    yearsExperience === undefined ? '平台认证' : `${yearsExperience}年经验`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * Labels for the states in which a technician can't be booked; available has no entry and is
 * handled before the lookup.
 */
const stopped = { busy: '忙碌中', offline: '休息中' } as const;

function Action({ worker, onOpen }: Pick<HomeWorkerTileProps, 'worker' | 'onOpen'>) {
  const { workerNo, workStatus, withinServiceArea } = worker;
  const isBookable = workStatus === 'available' && withinServiceArea;
  // The work status comes before the area: somebody busy and out of range reads 忙碌中, and 超出范围 is
  // left for those who are available. The value is worked out for a bookable technician too, but
  // isn't shown then.
  const obstacle = workStatus === 'available' ? '超出范围' : stopped[workStatus];
  return (
    <CorvaneInlineActionButton
      label={isBookable ? '去预约' : obstacle}
      outlined={!isBookable}
      onPressed={isBookable ? onOpen : undefined}
      testId={`homeWorkerAction_${workerNo}`}
    />
  );
}

/**
 * The picture block has the 96 by 120 size of the real avatar, and the tile uses the same classes,
 * so little moves when the technicians arrive.
 */
export const HomeWorkerTileSkeleton = () => (
  <CorvaneSurfaceCard className={styles.tile}>
    <CorvaneSkeleton width={96} height={120} />
    <div className={styles.facts}>
      <CorvaneSkeleton width="50%" height={18} />
      <CorvaneSkeleton width="90%" height={14} />
      <CorvaneSkeleton width="70%" height={14} />
      <div className={styles.end}>
        <CorvaneSkeleton width={72} height={14} />
        <CorvaneSkeleton width={66} height={32} radius={16} />
      </div>
    </div>
  </CorvaneSurfaceCard>
);
