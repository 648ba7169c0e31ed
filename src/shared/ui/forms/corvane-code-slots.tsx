import { clsx } from 'clsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-code-slots.module.css';

interface CorvaneCodeSlotsProps {
  /** What was entered so far. */
  code: string;
  length?: number;
  /** The slot that takes the next character, while something is being entered. */
  activeIndex?: number | undefined;
  /** What the code is: "服务码". */
  semanticsLabel?: string;
}

/** Shows a short code, one character per box. It takes no input: that is up to a text field near it. */
export function CorvaneCodeSlots({ code, length = 4, activeIndex, semanticsLabel }: CorvaneCodeSlotsProps) {
  const shown = code.slice(0, length);
  return (
    <div className={styles.slots} role="img" aria-label={[semanticsLabel, shown].filter(Boolean).join('，')}>
      {Array.from({ length }, (_, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a slot is its place
          key={index}
          className={clsx(styles.slot, index === activeIndex && styles.active)}
          data-testid={`code-slot-${index}`}
        >
          <CorvaneText>{shown[index]}</CorvaneText>
        </span>
      ))}
    </div>
  );
}
