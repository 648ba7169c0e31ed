/*
 * Shows a rating as a face, a word and a row of stars, all derived from one clamped number so that
 * they agree. The images have empty alt text, which leaves the word to carry the meaning.
 */
import emptyStar from '#assets/images/tech-detail-star-empty.svg';
import filledStar from '#assets/images/tech-detail-star-filled.svg';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-review-rating-indicator.module.css';

/**
 * The keys are the paths as written here, so the lookup below has to spell the same relative path.
 */
const emotions = import.meta.glob<string>('../../../assets/images/review-emotion-*.svg', {
  eager: true,
  import: 'default',
  query: '?url',
});

/**
 * The position is the rating minus one, and the length also sets how many stars are drawn.
 */
const labels = ['糟糕', '不满意', '一般', '还行', '超赞'];

/** What a customer thought of a visit, in a face, a word and stars from one to five. */
export function CorvaneReviewRatingIndicator({ rating }: { rating: number }) {
  // 0 becomes 1 and 7 becomes 5, which keeps the label index between 0 and 4.
  const stars = Math.min(Math.max(rating, 1), 5);
  return (
    <span className={styles.rating}>
      <span className={styles.chip}>
        <img
          src={emotions[`../../../assets/images/review-emotion-${stars}.svg`]}
          width={16}
          height={16}
          alt=""
        />
        <CorvaneText>{labels[stars - 1]}</CorvaneText>
      </span>
      <span className={styles.stars}>
        {labels.map((label, place) => (
          <img key={label} src={place < stars ? filledStar : emptyStar} width={15} height={15} alt="" />
        ))}
      </span>
    </span>
  );
}
