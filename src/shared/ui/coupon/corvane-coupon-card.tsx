import { clsx } from 'clsx';
import { type ReactNode, useId } from 'react';
import cornerArt from '#assets/images/coupon-card-corner.svg';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import styles from './corvane-coupon-card.module.css';

interface CorvaneCouponCardProps {
  children: ReactNode;
  /** A coupon that can be used carries a picture in its corner. */
  active?: boolean;
  /** Where one coupon of several is chosen: whether it is this one. */
  selected?: boolean;
  /** Makes the whole card a button. What it holds may have buttons of its own. */
  onTap?: (() => void) | undefined;
  testId?: string;
}

/** The card around every coupon. */
export function CorvaneCouponCard({
  children,
  active = false,
  selected,
  onTap,
  testId,
}: CorvaneCouponCardProps) {
  const contentId = useId();
  const isChoice = selected !== undefined;
  return (
    <div className={clsx(styles.card, selected && styles.selected)} data-testid={testId}>
      {active && <img className={styles.cornerArt} src={cornerArt} alt="" />}
      {onTap && (
        <CorvanePressable
          className={styles.ground}
          onPressed={onTap}
          aria-pressed={selected}
          aria-labelledby={isChoice ? contentId : undefined}
          semanticLabel={isChoice ? undefined : '使用优惠券'}
        />
      )}
      {/* The button that chooses the coupon says all of this. */}
      <div id={contentId} className={styles.content} aria-hidden={isChoice}>
        {children}
      </div>
    </div>
  );
}
