import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { useCompactLayout } from '../theme/use-compact-layout.ts';
import styles from './choice-tiles.module.css';

interface ChoiceTilesProps {
  /** How many stand in a row where it is `minWidth` wide, and how many where it is narrower or the texts are large. */
  columns: readonly [wide: number, compact: number];
  minWidth: number;
  maxTextScale?: number;
  children: ReactNode;
}

/** Tiles of one width, side by side. */
export function ChoiceTiles({ columns: [wide, compact], children, ...limits }: ChoiceTilesProps) {
  const [tiles, isCompact] = useCompactLayout(limits);
  const columns = isCompact ? compact : wide;
  return (
    <div ref={tiles} className={styles.tiles} style={{ '--columns': columns } as CSSProperties}>
      {children}
    </div>
  );
}

interface ChoiceTileProps {
  selected: boolean;
  onPressed?: (() => void) | undefined;
  /** For its ground, and for how a chosen one looks: `[aria-pressed="true"]`. */
  className: string | undefined;
  children: ReactNode;
  testId?: string;
}

export const ChoiceTile = ({ selected, className, ...tile }: ChoiceTileProps) => (
  <CorvanePressable className={clsx(styles.tile, className)} aria-pressed={selected} {...tile} />
);
