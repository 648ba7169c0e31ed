/*
 * Draws one row of stars for each rating of a review, to be filled in or only looked at. The
 * component keeps no ratings itself: values come in through the props, and a tap reports just the
 * one that changed. The caller has to merge that part into its draft and pass the result back, or
 * the stars won't follow. The rows come from a table whose keys are the field names of the draft.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import type { CustomerReviewDraft } from '#api/customer-reviews-api.ts';
import attitudeIcon from '#assets/images/review-attitude.svg';
import techniqueIcon from '#assets/images/review-technique.svg';
import ratingIcon from '#assets/images/worker-stat-rating.svg';
import { CorvaneRate } from '#shared/ui/forms/corvane-rate.tsx';
import { CorvaneLocationPanel } from '#shared/ui/location/corvane-location-panels.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import styles from './review-ratings.module.css';

/**
 * Picked from the draft, so that the names can't drift apart from what is submitted.
 */
type Ratings = Pick<CustomerReviewDraft, 'rating' | 'techniqueRating' | 'serviceRating'>;

/**
 * The key does three jobs: it reads the value, names the changed field and serves as the test id.
 * Choosing 4 stars in the second row therefore reports techniqueRating as 4 and leaves the other
 * two unmentioned. The order here is the order on screen.
 */
const rows: readonly { key: keyof Ratings; icon: string; title: string; subtitle: string }[] = [
  { key: 'rating', icon: ratingIcon, title: '综合体验', subtitle: '本次服务的整体感受' },
  { key: 'techniqueRating', icon: techniqueIcon, title: '手法专业', subtitle: '手法娴熟、力度合适' },
  { key: 'serviceRating', icon: attitudeIcon, title: '服务态度', subtitle: '礼貌耐心、沟通顺畅' },
];

/**
 * The values are required even when the stars only show, while the callback may be missing or
 * explicitly undefined; in both cases no handler reaches the stars.
 */
interface ReviewRatingsProps {
  ratings: Ratings;
  /** Without it the stars only show. */
  onChanged?: ((ratings: Partial<Ratings>) => void) | undefined;
}

/** The three ratings of a visit. */
export const ReviewRatings = ({ ratings, onChanged }: ReviewRatingsProps) => (
  <CorvaneLocationPanel>
    <CorvaneSectionTitle title="服务评分" />
    <CorvaneText as="p" variant="secondary" className={styles.prompt}>
      请根据本次服务的真实体验进行评价
    </CorvaneText>
    <CorvaneSurfaceCard>
      <CorvaneDividedRows indent={12} endIndent={12}>
        {rows.map(({ key, ...row }) => (
          <ReviewRatingRow key={key} {...row}>
            <CorvaneRate
              value={ratings[key]}
              onChanged={onChanged && ((value) => onChanged({ [key]: value }))}
              testId={key}
            />
          </ReviewRatingRow>
        ))}
      </CorvaneDividedRows>
    </CorvaneSurfaceCard>
  </CorvaneLocationPanel>
);

interface ReviewRatingRowProps {
  icon: string;
  title: string;
  subtitle: string;
  /** The stars. */
  children: ReactNode;
}

/**
 * Knows nothing about ratings: the stars are passed in as children, so the row only arranges them
 * beside or below the texts.
 */
function ReviewRatingRow({ icon, title, subtitle, children }: ReviewRatingRowProps) {
  // The ref must sit on the row's own element, as the hook reports through it whether the layout
  // is compact. If so, a further class stacks the content.
  const [row, isCompact] = useCompactLayout();
  return (
    <div ref={row} className={clsx(styles.row, isCompact && styles.stacked)}>
      <span className={styles.icon}>
        <img src={icon} width={22} height={22} alt="" />
      </span>
      <div className={styles.texts}>
        <CorvaneText as="div" className={styles.title}>
          {title}
        </CorvaneText>
        <CorvaneText as="div" variant="secondary">
          {subtitle}
        </CorvaneText>
      </div>
      <div className={styles.stars}>{children}</div>
    </div>
  );
}
