import type { CSSProperties, ReactNode } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import styles from './choice-tiles.module.css';

/** Tiles side by side, as many in a row as have `minWidth` pixels each; more for larger texts. */
export const ChoiceTiles = ({ minWidth, children }: { minWidth: number; children: ReactNode }) => (
  <div className={styles.tiles} style={{ '--tile': `${minWidth}px` } as CSSProperties}>
    {children}
  </div>
);

interface ChoiceTileProps {
  label: string;
  subtitle?: string;
  selected: boolean;
  onPressed?: (() => void) | undefined;
  testId?: string;
}

export const ChoiceTile = ({ label, subtitle, selected, onPressed, testId }: ChoiceTileProps) => (
  <CorvanePressable
    className={styles.tile}
    onPressed={onPressed}
    aria-pressed={selected}
    data-explained={subtitle !== undefined}
    testId={testId}
  >
    {label}
    {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
    {selected && (
      <span className={styles.check}>
        <CorvaneIcon icon="check" size={10} />
      </span>
    )}
  </CorvanePressable>
);
