/*
 * Shows the countdown of the wait at the service address and, until it is over, advice on what to
 * do meanwhile. The deadline and the minutes come from the incident, while the caller says through
 * `isOver` which of the two states to draw.
 */
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import styles from './incident-waiting-card.module.css';

interface IncidentWaitingCardProps {
  incident: OrderServiceIncidentModel;
  /**
   * Not worked out here from `waitDeadlineAt`. The countdown follows the deadline by itself, but
   * the headline, the icon and the advice change when the caller renders the card again with true.
   */
  isOver: boolean;
}

/** How long the technician still has to wait at the door. */
export const IncidentWaitingCard = ({ incident, isOver }: IncidentWaitingCardProps) => (
  <CorvaneSurfaceCard padding={16}>
    <div className={styles.wait}>
      <div className={styles.headline} role="status">
        <CorvaneIcon icon={isOver ? 'success' : 'hourglass'} size={20} />
        <CorvaneText as="h2" variant="itemTitle">
          {isOver ? '现场等待已结束' : '请在服务地点等待'}
        </CorvaneText>
      </div>
      <CorvaneCountdownTimer
        deadline={incident.waitDeadlineAt}
        semanticLabel="剩余等待时间"
        className={styles.timer}
      />
      {!isOver && <CorvaneText variant="secondary">剩余等待时间</CorvaneText>}
    </div>
    {!isOver && (
      <CorvaneText as="p" variant="secondary" className={styles.advice}>
        本次需现场等待 {incident.policy.customerUnreachableWaitMinutes}{' '}
        分钟。等待期间请继续联系客户，并保存联系记录。
      </CorvaneText>
    )}
  </CorvaneSurfaceCard>
);
