import type { ReactNode } from 'react';
import { unbrokenAddress } from '../../format/addresses.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneInsetDivider } from '../surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '../surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '../text/corvane-price-text.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { FitWidth } from '../text/fit-width.tsx';
import { useCompactLayout } from '../theme/use-compact-layout.ts';
import styles from './corvane-order-detail.module.css';

interface CorvaneOrderDetailGroupProps {
  title: ReactNode;
  /** At the end of the title's line. */
  note?: string;
  /** Rows, mostly. */
  children: ReactNode;
  testId?: string;
}

/** A card of an order's page with what belongs together. */
export const CorvaneOrderDetailGroup = ({ title, note, children, testId }: CorvaneOrderDetailGroupProps) => (
  <CorvaneSurfaceCard padding="16px 16px 12px" testId={testId}>
    <div className={styles.title}>
      <CorvaneSectionTitle title={title} />
      {note && <CorvaneText variant="secondary">{note}</CorvaneText>}
    </div>
    {children}
  </CorvaneSurfaceCard>
);

/** Has the labels of rows stand above their values where there is little room or the texts are large. */
export function CorvaneStackingRows({ children }: { children: ReactNode }) {
  const [rows, isCompact] = useCompactLayout();
  return (
    <div ref={rows} className={isCompact ? styles.stacked : undefined}>
      {children}
    </div>
  );
}

interface CorvaneOrderDetailRowProps {
  label: string;
  value: string;
  /** Makes the row a button: copies the value, calls the number. */
  onTap?: (() => void) | undefined;
  /** Says what a tap does. */
  actionIcon?: IconName;
  /** What is read aloud for the button, after label and value. */
  semanticLabel?: string;
  trailing?: ReactNode;
  testId?: string;
}

/** A label and its value, which moves below the label where both are too wide for one line. */
export function CorvaneOrderDetailRow({
  label,
  value,
  onTap,
  actionIcon,
  semanticLabel = label,
  trailing,
  testId,
}: CorvaneOrderDetailRowProps) {
  return (
    <div className={onTap ? styles.tappableRow : styles.row} data-testid={onTap ? undefined : testId}>
      <span className={styles.label}>{label}</span>
      <span className={value.length > 10 ? styles.value : styles.shortValue}>
        {/^\w+$/.test(value) ? (
          <FitWidth align="end">{value}</FitWidth>
        ) : (
          <CorvaneText className={styles.valueText}>{unbrokenAddress(value)}</CorvaneText>
        )}
        {onTap && actionIcon && <CorvaneIcon icon={actionIcon} size={18} className={styles.actionIcon} />}
        {trailing}
      </span>
      {onTap && <CorvanePressable covers onPressed={onTap} semanticLabel={semanticLabel} testId={testId} />}
    </div>
  );
}

interface CorvaneOrderMoneyRowProps {
  label: string;
  amountCents: number;
  emphasized?: boolean;
}

export const CorvaneOrderMoneyRow = ({
  label,
  amountCents,
  emphasized = false,
}: CorvaneOrderMoneyRowProps) => (
  <div className={styles.amountRow}>
    <span className={styles.label}>{label}</span>
    <span className={styles.shortValue}>
      <CorvanePriceText amountCents={amountCents} size="body" color={emphasized ? 'price' : 'onSurface'} />
    </span>
  </div>
);

/** Shown between what an order is and what it costs. */
export const CorvaneOrderAmountDivider = () => <CorvaneInsetDivider verticalPadding={8} />;
