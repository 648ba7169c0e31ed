import type { ReactNode } from 'react';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-feedback-card.module.css';
import { categoryBadge, type FeedbackBadge, statusBadge } from './feedback-badges.ts';

interface CorvaneFeedbackCardProps {
  /** The code of a category; of a report, what it says. */
  category: string;
  status: string;
  content: string;
  createdAt: Date;
  /** Small pictures of what was sent along. */
  attachments?: readonly ReactNode[];
  onTap?: (() => void) | undefined;
  isReport?: boolean;
  testId?: string;
}

/** One feedback or report in the list of those that were sent. */
export const CorvaneFeedbackCard = ({
  category,
  status,
  content,
  createdAt,
  attachments = [],
  onTap,
  isReport = false,
  testId,
}: CorvaneFeedbackCardProps) => (
  <CorvaneSurfaceCard>
    <CorvanePressable className={styles.card} onPressed={onTap} testId={testId}>
      <span className={styles.badges}>
        <Badge {...categoryBadge(category, isReport)} />
        <Badge {...statusBadge(status, isReport)} />
      </span>
      <span className={styles.entry}>
        <span className={styles.texts}>
          <CorvaneText maxLines={2} className={styles.content}>
            {content}
          </CorvaneText>
          {attachments.length > 0 && <span className={styles.attachments}>{attachments}</span>}
          <CorvaneText className={styles.time}>{dateTimeText(createdAt)}</CorvaneText>
        </span>
        <CorvaneDisclosureArrow />
      </span>
    </CorvanePressable>
  </CorvaneSurfaceCard>
);

/** The ground has 9 % of the text's colour, the border 28 %. */
const Badge = ({ text, color }: FeedbackBadge) => (
  <span className={styles.badge} style={{ color, background: `${color}17`, borderColor: `${color}47` }}>
    {text}
  </span>
);
