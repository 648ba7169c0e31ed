import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './fee-row.module.css';

/** A part of a fee and its amount. */
export function FeeRow({ label, value }: { label: string; value: string }) {
  return (
    <div className={styles.row}>
      <CorvaneText variant="body">{label}</CorvaneText>
      <CorvaneText variant="body" className={styles.value}>
        {value}
      </CorvaneText>
    </div>
  );
}
