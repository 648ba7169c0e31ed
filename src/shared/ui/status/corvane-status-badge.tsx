import { cssColor } from '../theme/color.ts';
import styles from './corvane-status.module.css';
import { type CorvaneStatusTone, corvaneStatusToneColors } from './status-tone.ts';

interface CorvaneStatusBadgeProps {
  text: string;
  tone: CorvaneStatusTone;
  /** What is read aloud as having this status. */
  subject?: string;
}

/** The status of something as a small badge. */
export function CorvaneStatusBadge({ text, tone, subject = '订单' }: CorvaneStatusBadgeProps) {
  const { background, border, foreground } = corvaneStatusToneColors[tone];
  return (
    <span
      className={styles.badge}
      style={{ background: cssColor(background), borderColor: cssColor(border), color: cssColor(foreground) }}
      role="img"
      aria-label={`${subject}状态：${text}`}
    >
      {text}
    </span>
  );
}
