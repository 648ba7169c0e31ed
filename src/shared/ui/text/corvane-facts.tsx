import { clsx } from 'clsx';
import styles from './corvane-facts.module.css';

interface CorvaneFactsProps {
  /** Short ones: each stays on one line. */
  facts: readonly string[];
  className?: string | undefined;
}

/** `3月7日 09:05 · 120分钟`: where that needs two lines, the dot between them goes. */
export const CorvaneFacts = ({ facts, className }: CorvaneFactsProps) => (
  <span className={clsx(styles.room, className)}>
    <span className={styles.facts}>
      {facts.map((fact, place) => (
        <span key={fact} className={styles.fact}>
          {place > 0 && <span className={styles.dot}> · </span>}
          {fact}
        </span>
      ))}
    </span>
  </span>
);
