/*
 * Draws a money list: rows that can be tapped, the card they stand in, and the line between them.
 * A row holds no state and takes its texts, icon and signed amount ready-made from the caller,
 * whose onTap decides what opens. The card only switches its class, so the caller has to say when
 * there are no rows in it.
 */
import type { ComponentProps, ReactNode } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSettingsIcon } from '#shared/ui/cells/corvane-settings-icon.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './finance-rows.module.css';

interface FinanceRowProps extends Pick<ComponentProps<typeof CorvaneSettingsIcon>, 'icon' | 'tone'> {
  title: string;
  detail: ReactNode;
  /**
   * Signed: above zero it gets a plus sign and the success colour, while zero and negative amounts
   * share the plain colour and get no plus. So 1250 is marked as income, and -1250 isn't.
   */
  amountCents: number;
  /** Below the amount. */
  note: string;
  onTap: () => void;
}

/** One movement of money. */
export const FinanceRow = ({ icon, tone, title, detail, amountCents, note, onTap }: FinanceRowProps) => (
  <CorvanePressable className={styles.row} onPressed={onTap}>
    <CorvaneSettingsIcon icon={icon} tone={tone} size={36} />
    <span className={styles.texts}>
      <CorvaneText as="div" className={styles.title}>
        {title}
      </CorvaneText>
      <CorvaneText as="div" variant="secondary">
        {detail}
      </CorvaneText>
    </span>
    <span className={styles.money}>
      <CorvanePriceText
        amountCents={amountCents}
        size="compact"
        trimTrailingZeros
        showPlusSign={amountCents > 0}
        color={amountCents > 0 ? 'success' : 'onSurface'}
      />
      <CorvaneText as="div" variant="secondary">
        {note}
      </CorvaneText>
    </span>
  </CorvanePressable>
);

/** The card around the rows of a list. What is shown in place of them has no ground. */
export const FinanceCard = ({ isEmpty = false, children }: { isEmpty?: boolean; children: ReactNode }) => (
  <div className={isEmpty ? styles.whole : styles.card}>{children}</div>
);

/**
 * Made once for the module, so a list gets the identical element on every render.
 */
export const financeRowSeparator = <CorvaneInsetDivider indent={64} endIndent={16} />;
