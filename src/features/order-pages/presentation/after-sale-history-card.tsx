/*
 * Lists an order's after-sales as rows that can be tapped, with their number in the header and an
 * optional note below. It knows nothing of after-sale models: the caller hands over finished
 * texts, tones and tap handlers, and the card only lays them out.
 */
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneStatusBadge } from '#shared/ui/status/corvane-status-badge.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './after-sale-history-card.module.css';

/**
 * One row, already worded for whoever reads it.
 */
interface AfterSaleHistoryEntry {
  /**
   * Serves as the row's key, so it must be unique within the list.
   */
  readonly id: string;
  readonly title: string;
  readonly subtitle: string;
  readonly statusLabel: string;
  /**
   * Colours the badge only; the wording comes from statusLabel.
   */
  readonly tone: CorvaneStatusTone;
  /**
   * Called when any part of the row is pressed, as the whole row is one button.
   */
  readonly onTap: () => void;
}

interface AfterSaleHistoryCardProps {
  /**
   * Shown in the order given: the card doesn't sort, so the caller has to put the newest first.
   * The header counts these, and an empty list reads 共 0 笔.
   */
  entries: readonly AfterSaleHistoryEntry[];
  /**
   * Undefined or an empty string leaves out the divider along with the text.
   */
  footer?: string;
}

/** All after-sales of an order, the newest first. */
export const AfterSaleHistoryCard = ({ entries, footer }: AfterSaleHistoryCardProps) => (
  <CorvaneSurfaceCard padding="16px 16px 12px">
    <div className={styles.header}>
      <CorvaneSectionTitle title="售后记录" />
      <CorvaneText variant="secondary">共 {entries.length} 笔</CorvaneText>
    </div>
    <CorvaneDividedRows indent={0} endIndent={0}>
      {entries.map(({ id, title, subtitle, statusLabel, tone, onTap }) => (
        <CorvanePressable key={id} className={styles.row} onPressed={onTap}>
          <span className={styles.texts}>
            <CorvaneText as="div" variant="body">
              {title}
            </CorvaneText>
            <CorvaneText as="div" variant="secondary">
              {subtitle}
            </CorvaneText>
          </span>
          <CorvaneStatusBadge text={statusLabel} tone={tone} />
          <CorvaneDisclosureArrow size={18} />
        </CorvanePressable>
      ))}
    </CorvaneDividedRows>
    {footer && (
      <>
        <CorvaneInsetDivider />
        <CorvaneText as="p" variant="secondary" className={styles.footer}>
          {footer}
        </CorvaneText>
      </>
    )}
  </CorvaneSurfaceCard>
);
