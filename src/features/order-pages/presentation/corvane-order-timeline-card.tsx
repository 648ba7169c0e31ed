import { CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import styles from './corvane-order-timeline-card.module.css';

export interface CorvaneOrderTimelineEntry {
  readonly title: string;
  readonly time: string;
}

interface CorvaneOrderTimelineCardProps {
  /** The newest first: it is the one that counts now. */
  entries: readonly CorvaneOrderTimelineEntry[];
  footerLabel?: string;
  footerValue?: string | undefined;
}

/** What has happened to an order, and when. It has no corners of its own: put it into a card. */
export const CorvaneOrderTimelineCard = ({
  entries,
  footerLabel,
  footerValue,
}: CorvaneOrderTimelineCardProps) => (
  <section className={styles.section} data-testid="order-fulfillment-timeline">
    <CorvaneSectionTitle title="履约时间" />
    <ol className={styles.entries}>
      {entries.map(({ title, time }) => (
        <li key={title} className={styles.entry}>
          <span className={styles.entryTitle}>{title}</span>
          <span className={styles.time}>{time}</span>
        </li>
      ))}
    </ol>
    {footerLabel && footerValue && (
      <>
        <CorvaneInsetDivider verticalPadding={4} />
        <CorvaneOrderDetailRow label={footerLabel} value={footerValue} />
      </>
    )}
  </section>
);
