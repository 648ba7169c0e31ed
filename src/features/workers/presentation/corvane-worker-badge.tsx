import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './corvane-worker-badge.module.css';

/** A word in praise of a technician: "金牌技师". */
export const CorvaneWorkerBadge = ({ label }: { label: string }) => (
  <CorvaneText maxLines={1} className={styles.badge}>
    {label}
  </CorvaneText>
);
