import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-rate.module.css';

interface CorvaneRateProps {
  /** From 0 to 5; halves are shown. */
  value: number;
  /** Without it the stars only show a rating. */
  onChanged?: ((value: number) => void) | undefined;
  testId?: string;
}

const stars = [1, 2, 3, 4, 5];

/** A rating in stars. */
export function CorvaneRate({ value, onChanged, testId }: CorvaneRateProps) {
  return (
    <fieldset
      className={styles.rate}
      aria-label={`评分 ${value.toFixed(1)}，满分 ${stars.length}`}
      data-testid={testId}
    >
      {stars.map((star) => (
        <CorvanePressable
          key={star}
          className={styles.star}
          semanticLabel={`${star} 星`}
          aria-pressed={star === value}
          onPressed={onChanged && (() => onChanged(star))}
        >
          <CorvaneIcon icon={starIcon(value, star)} size={22} />
        </CorvanePressable>
      ))}
    </fieldset>
  );
}

function starIcon(value: number, star: number) {
  if (star <= value) return 'starFilled';
  return value >= star - 0.5 ? 'starHalf' : 'star';
}
