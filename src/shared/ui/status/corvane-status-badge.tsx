import { cssColor } from '../theme/color.ts';
import styles from './corvane-status.module.css';
import { type CorvaneStatusTone, corvaneStatusToneColors } from './status-tone.ts';

/** The status of something as a small badge. */
export function CorvaneStatusBadge({ text, tone }: { text: string; tone: CorvaneStatusTone }) {
  const { background, border, foreground } = corvaneStatusToneColors[tone];
  return (
    <span
      className={styles.badge}
      style={{ background: cssColor(background), borderColor: cssColor(border), color: cssColor(foreground) }}
      role="img"
      aria-label={`订单状态：${text}`}
    >
      {text}
    </span>
  );
}
