import type { ReactNode } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneRefundDestinationButton } from '../payment/corvane-refund-destination-button.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import { type CorvaneStatusTone, corvaneStatusToneColors } from '../status/status-tone.ts';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-order-status-panel.module.css';

interface CorvaneOrderStatusPanelProps {
  title: string;
  icon: IconName;
  tone: CorvaneStatusTone;
  /** What the status means for whoever reads it. */
  hint?: string;
  /** Something about the order is under way. */
  busy?: boolean;
  /** A countdown or the like. */
  timer?: ReactNode;
  /** Offers to show where the money of a refund went. */
  onRefundDestination?: (() => void) | undefined;
  testId?: string;
}

/** The state of an order, at the top of its page. */
export const CorvaneOrderStatusPanel = ({
  title,
  icon,
  tone,
  hint,
  busy = false,
  timer,
  onRefundDestination,
  testId,
}: CorvaneOrderStatusPanelProps) => (
  <CorvaneSurfaceCard padding={16} testId={testId}>
    <section aria-label={`订单状态：${title}`}>
      <div className={styles.headline}>
        <CorvaneIcon icon={icon} size={26} color={corvaneStatusToneColors[tone].foreground} />
        <CorvaneText as="h2" className={styles.title}>
          {title}
        </CorvaneText>
        {busy && <CorvaneCircularProgress size={16} strokeWidth={3} />}
      </div>
      {hint && (
        <CorvaneText as="p" className={styles.hint}>
          {hint}
        </CorvaneText>
      )}
      {timer && <div className={styles.timer}>{timer}</div>}
      {onRefundDestination && (
        <div className={styles.refund}>
          <CorvaneRefundDestinationButton onPressed={onRefundDestination} />
        </div>
      )}
    </section>
  </CorvaneSurfaceCard>
);
