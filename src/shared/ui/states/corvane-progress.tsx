import { CorvaneCircularProgress } from './corvane-circular-progress.tsx';
import styles from './corvane-progress.module.css';

/** A spinner in the middle of the room that it has, with a line on what is loading if `label` says so. */
export function CorvaneProgress({ label = '' }: { label?: string }) {
  return (
    <div className={styles.progress}>
      <CorvaneCircularProgress label={label.trim() || undefined} />
      {label.trim() && <p className={styles.label}>{label}</p>}
    </div>
  );
}

/** A thin bar that runs while something loads above or below it. */
export function CorvaneLinearProgress({ height = 2, label = '加载中' }: { height?: number; label?: string }) {
  return (
    <div className={styles.bar} style={{ height }} role="progressbar" aria-label={label}>
      <div className={styles.runner} />
    </div>
  );
}
