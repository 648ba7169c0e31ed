import { clsx } from 'clsx';
import { yuanFigures } from '#shared/format/money.ts';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-price-text.module.css';
import { CorvaneText } from './corvane-text.tsx';

export type CorvanePriceSize =
  'inline' | 'body' | 'compact' | 'standard' | 'prominent' | 'summary' | 'display' | 'checkout';

interface CorvanePriceTextProps {
  amountCents: number;
  size?: CorvanePriceSize;
  color?: Color;
  /** ¥12 and ¥12.5 instead of ¥12.00 and ¥12.50. */
  trimTrailingZeros?: boolean;
  /** Marks an amount that is added: +¥5.00. */
  showPlusSign?: boolean;
  className?: string;
  testId?: string;
}

/** An amount of money in yuan, its sign smaller than its figures. */
export function CorvanePriceText({
  amountCents,
  size = 'standard',
  color = 'price',
  trimTrailingZeros = false,
  showPlusSign = false,
  className,
  testId,
}: CorvanePriceTextProps) {
  const negative = amountCents < 0;
  const sign = negative ? '-' : showPlusSign ? '+' : '';
  const figures = yuanFigures(Math.abs(amountCents), trimTrailingZeros ? 'trimmed' : 'full');
  return (
    <CorvaneText
      className={clsx(styles.price, styles[size], className)}
      style={{ color: cssColor(color) }}
      maxLines={1}
      semanticsLabel={`人民币${negative ? '负' : ''}${figures}元`}
      testId={testId}
    >
      <span className={styles.sign}>{sign}¥</span>
      {figures}
    </CorvaneText>
  );
}
