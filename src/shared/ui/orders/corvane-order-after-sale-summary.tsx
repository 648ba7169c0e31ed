import type { CSSProperties } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { type CorvaneStatusTone, corvaneStatusToneColors } from '../status/status-tone.ts';
import { CorvaneDisclosureArrow } from '../surfaces/corvane-disclosure-arrow.tsx';
import { CorvanePriceText } from '../text/corvane-price-text.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { FitWidth } from '../text/fit-width.tsx';
import { cssColor } from '../theme/color.ts';
import styles from './corvane-order-after-sale-summary.module.css';

export interface CorvaneOrderAfterSaleSummaryData {
  readonly icon: IconName;
  /** In one line. */
  readonly label: string;
  readonly tone: CorvaneStatusTone;
  readonly amountCents?: number | undefined;
}

interface CorvaneOrderAfterSaleSummaryProps {
  summary: CorvaneOrderAfterSaleSummaryData;
  onTap?: (() => void) | undefined;
}

/** The state of an order's after-sale, as a strip in the order's card. */
export function CorvaneOrderAfterSaleSummary({ summary, onTap }: CorvaneOrderAfterSaleSummaryProps) {
  const { icon, label, tone, amountCents } = summary;
  const { background, foreground } = corvaneStatusToneColors[tone];
  const style = { '--strip': cssColor(background), color: cssColor(foreground) } as CSSProperties;
  const spoken = `售后，${label}${amountCents === undefined ? '' : `，金额${spokenYuan(amountCents)}元`}`;
  const content = (
    <span className={styles.row}>
      <CorvaneIcon icon={icon} size={14} className={styles.icon} />
      <span className={styles.texts}>
        <CorvaneText maxLines={1}>{label}</CorvaneText>
        {amountCents !== undefined && (
          <span className={styles.amount}>
            <span className={styles.amountLabel}>金额</span>
            <span className={styles.price}>
              <FitWidth>
                <CorvanePriceText amountCents={amountCents} size="inline" color="currentColor" />
              </FitWidth>
            </span>
          </span>
        )}
      </span>
      {onTap && (
        <span className={styles.arrow}>
          <CorvaneDisclosureArrow size={16} color="currentColor" />
        </span>
      )}
    </span>
  );
  if (!onTap) {
    return (
      <div className={styles.strip} style={style} role="img" aria-label={spoken}>
        {content}
      </div>
    );
  }
  return (
    <CorvanePressable
      className={styles.strip}
      style={style}
      onPressed={onTap}
      semanticLabel={spoken}
      testId="order-after-sale-summary"
    >
      {content}
    </CorvanePressable>
  );
}

/** 12.5, 12.05, and 12.0 for whole yuan. */
const spokenYuan = (cents: number) => (cents / 100).toFixed(cents % 10 === 0 ? 1 : 2);
