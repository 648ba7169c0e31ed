/*
 * Lays out one review: author line, rating indicator with three scores, text and tags. It takes
 * everything from the review it is given and holds no state, so it can stand in a full list as
 * well as in a preview. The preview differs by a class and by the word before the overall score.
 */
import { clsx } from 'clsx';
import type { CustomerWorkerReviewModel } from '#api/customer-workers-models.ts';
import { workerReviewTagLabel } from '#api/worker-reviews-models.ts';
import avatar from '#assets/images/worker-follower-default-avatar.svg';
import { monthDayText } from '#shared/format/dates.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneReviewRatingIndicator } from './corvane-review-rating-indicator.tsx';
import styles from './review-content.module.css';

interface ReviewContentProps {
  review: CustomerWorkerReviewModel;
  /** On the technician's own page, where the tags say the most in the least room. */
  isPreview?: boolean;
}

/** What a customer thought of a visit. Reviews carry no pictures of people. */
export function ReviewContent({ review, isPreview = false }: ReviewContentProps) {
  // The overall rating is used twice, as the face and stars of the indicator and as the first
  // score.
  const { rating, techniqueRating, serviceRating, content, tagCodes } = review;
  // One decimal is kept even for whole numbers, so 5 reads 5.0. The texts also serve as React
  // keys: the word in front keeps them distinct when all three scores are equal.
  const scores = [
    `${isPreview ? '综合' : '总体'}${rating.toFixed(1)}`,
    `手法${techniqueRating.toFixed(1)}`,
    `服务${serviceRating.toFixed(1)}`,
  ];
  // Missing content gives undefined and content of nothing but spaces gives an empty string. Both
  // are falsy, so both lead to the placeholder text and its own style below, which is why the
  // fallback uses || and not ??.
  const text = content?.trim();
  return (
    <div className={clsx(styles.review, isPreview && styles.preview)}>
      <div className={styles.author}>
        <img src={avatar} width={40} height={40} alt="" />
        <div className={styles.names}>
          <CorvaneText as="h3" maxLines={1} className={styles.name}>
            {review.anonymous ? '匿名评价' : review.reviewerDisplayName}
          </CorvaneText>
          <CorvaneText as="p" maxLines={1} className={styles.small}>
            {`${monthDayText(review.createdAt)} | ${review.serviceName}`}
          </CorvaneText>
        </div>
      </div>
      <div className={styles.ratings}>
        <CorvaneReviewRatingIndicator rating={rating} />
        <span className={clsx(styles.small, styles.scores)}>
          {scores.map((score) => (
            <span key={score}>{score}</span>
          ))}
        </span>
      </div>
      <CorvaneText as="p" className={clsx(styles.content, !text && styles.missing)}>
        {text || '该用户只填写了评分，未填写评价内容哦~'}
      </CorvaneText>
      {tagCodes.length > 0 && (
        <ul className={styles.tags}>
          {tagCodes.map((code) => (
            <li key={code} className={styles.tag}>
              {workerReviewTagLabel(review, code)}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
