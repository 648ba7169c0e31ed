/*
 * Draws five stars and fills those whose place is below the rounded rating: 4.4 fills four. A
 * missing rating counts as 0 and fills none. The alt texts are empty, so callers show the figure
 * themselves.
 */
import emptyStar from '#assets/images/tech-detail-star-empty.svg';
import filledStar from '#assets/images/tech-detail-star-filled.svg';
import styles from './rating-stars.module.css';

/** An average in stars: 4.5 fills five of them. */
export function RatingStars({ rating = 0 }: { rating?: number | undefined }) {
  return (
    <span className={styles.stars}>
      {[0, 1, 2, 3, 4].map((place) => (
        <img
          key={place}
          src={place < Math.round(rating) ? filledStar : emptyStar}
          width={15}
          height={15}
          alt=""
        />
      ))}
    </span>
  );
}
