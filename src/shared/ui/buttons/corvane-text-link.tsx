import { clsx } from 'clsx';
import { CorvanePressable } from './corvane-pressable.tsx';
import styles from './corvane-text-link.module.css';

interface CorvaneTextLinkProps {
  label: string;
  /** Without it the link is disabled. */
  onPressed?: (() => void) | undefined;
  /** For a colour and weight of its own. */
  className?: string | undefined;
}

/** A few words within a sentence that open something. */
export function CorvaneTextLink({ label, onPressed, className }: CorvaneTextLinkProps) {
  return (
    <CorvanePressable className={clsx(styles.link, className)} onPressed={onPressed}>
      <span className={styles.words}>{label}</span>
    </CorvanePressable>
  );
}
