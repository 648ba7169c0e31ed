/*
 * Draws the head of a reviews page from a ready summary: the average, three rows of stars with
 * figures, and the leading tags. The same optional numbers go to RatingStars and to figure, so a
 * missing one shows as empty stars beside a dash.
 */
import { type WorkerReviewSummaryModel, workerReviewTagLabel } from '#api/worker-reviews-models.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { RatingStars } from './rating-stars.tsx';
import styles from './review-summary.module.css';

/** All reviews of a technician at a glance. */
export function ReviewSummary({ summary }: { summary: WorkerReviewSummaryModel }) {
  // With no reviews, an average that is present is labelled as a default score; if it is missing
  // too, the usual label stands over a dash.
  const { averageRating, reviewCount, tagCounts } = summary;
  // The keys are the labels on screen, and their order here is the order of the rows.
  const ratings = {
    总体: averageRating,
    手法: summary.techniqueAverageRating,
    服务: summary.serviceAverageRating,
  };
  // Tags keep the order of the summary and stop after six. One without a label is looked up by its
  // code, with an empty tag list because no single review is at hand.
  return (
    <div className={styles.summary}>
      <CorvaneSurfaceCard padding={16}>
        <div className={styles.figures}>
          <div className={styles.average}>
            {reviewCount === 0 && averageRating !== undefined ? '默认评分' : '综合评分'}
            <strong>{figure(averageRating)}</strong>
            {reviewCount > 0 ? `已有${reviewCount}人评价` : '暂无真实评价'}
          </div>
          <dl className={styles.ratings}>
            {Object.entries(ratings).map(([label, rating]) => (
              <div key={label} className={styles.rating}>
                <dt>{label}</dt>
                <RatingStars rating={rating} />
                <dd>{figure(rating)}</dd>
              </div>
            ))}
          </dl>
        </div>
        <p className={styles.promise}>
          <CorvaneIcon icon="certified" size={16} />
          所有评价均来自已完成的真实订单
        </p>
      </CorvaneSurfaceCard>
      {tagCounts.length > 0 && (
        <ul className={styles.tags} aria-label="热门标签">
          {tagCounts.slice(0, 6).map(({ code, label, count }) => (
            <li key={code} className={styles.tag}>
              {`${label ?? workerReviewTagLabel({ tags: [] }, code)} (${count})`}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

/**
 * 4.66 reads 4.7 and 0 reads 0.0; only a missing rating becomes a dash.
 */
const figure = (rating: number | undefined) => rating?.toFixed(1) ?? '—';
