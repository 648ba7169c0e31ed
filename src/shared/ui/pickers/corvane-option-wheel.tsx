import { clsx } from 'clsx';
import { type CSSProperties, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { selectionClick } from '#runtime/haptics.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-option-wheel.module.css';
import { turnByHand } from './turn-by-hand.ts';
import { WheelMotion } from './wheel-motion.ts';

interface CorvaneOptionWheelProps {
  /** What is chosen here: "年". */
  label: string;
  itemCount: number;
  labelOf: (index: number) => string;
  /** The row that the wheel shows. When it is given another value, it jumps there. */
  selectedIndex: number;
  /** Another row came to the middle; the wheel may still be turning. */
  onChanged?: (index: number) => void;
  /** The row that the wheel stays on is in the middle: the moment to load what depends on it. */
  onRested?: (index: number) => void;
  itemExtent?: number;
  /** A blocked wheel shows its row and can't be turned. */
  enabled?: boolean;
  testId?: string;
}

/** The cylinder is this many times as thick as the wheel is high. */
const diameterRatio = 1.65;
/** More than a quarter of the cylinder: the others are behind it. */
const rowsToEachSide = 7;

/** In characters as wide as they are high; figures and Latin letters take little more than half of it. */
const lengthOf = (label: string) =>
  [...label].reduce((sum, letter) => sum + (letter < '\u2000' ? 0.6 : 1), 0);

/** One column to turn with the finger. It fills the box around it. */
export function CorvaneOptionWheel({
  label,
  itemCount,
  labelOf,
  selectedIndex,
  onChanged,
  onRested,
  itemExtent = 52,
  enabled = true,
  testId,
}: CorvaneOptionWheelProps) {
  const element = useRef<HTMLDivElement>(null);
  const [motion] = useState(() => new WheelMotion(selectedIndex, itemCount - 1));
  const lastMiddle = useRef(selectedIndex);
  const [middle, setMiddle] = useState(selectedIndex);

  const draw = useEffectEvent((position: number) => {
    element.current?.style.setProperty('--position', String(position));
    if (motion.row === lastMiddle.current) return;
    lastMiddle.current = motion.row;
    if (motion.row !== selectedIndex) selectionClick();
    // Drawn at once: a `selectedIndex` that lags behind would turn the wheel back.
    flushSync(() => {
      setMiddle(motion.row);
      onChanged?.(motion.row);
    });
  });
  const arrived = useEffectEvent((row: number) => onRested?.(row));

  useLayoutEffect(() => {
    if (!element.current) return;
    motion.connect({ draw, arrived });
    return turnByHand(element.current, motion, itemExtent);
  }, [motion, itemExtent]);

  useLayoutEffect(() => {
    motion.setLastRow(itemCount - 1);
    if (selectedIndex === lastMiddle.current) return;
    lastMiddle.current = selectedIndex;
    setMiddle(selectedIndex);
    motion.place(selectedIndex);
  }, [motion, selectedIndex, itemCount]);

  useLayoutEffect(() => {
    const wheel = element.current;
    if (!wheel) return;
    const shape = new ResizeObserver(() => {
      const radius = (wheel.clientHeight * diameterRatio) / 2;
      wheel.style.setProperty('--radius', `${radius}px`);
      wheel.style.setProperty('--step', `${itemExtent / radius}rad`);
    });
    shape.observe(wheel);
    return () => shape.disconnect();
  }, [itemExtent]);

  const shownMiddle = Math.min(middle, itemCount - 1);
  const first = Math.max(0, shownMiddle - rowsToEachSide);
  const last = Math.min(itemCount - 1, shownMiddle + rowsToEachSide);
  const shownRows = Array.from({ length: Math.max(0, last - first + 1) }, (_, place) => first + place);
  return (
    <div
      ref={element}
      className={clsx(styles.wheel, !enabled && styles.blocked)}
      style={{ '--item-extent': `${itemExtent}px` } as CSSProperties}
      role="spinbutton"
      tabIndex={enabled ? 0 : -1}
      aria-label={label}
      aria-disabled={!enabled}
      aria-valuemin={0}
      aria-valuemax={itemCount - 1}
      aria-valuenow={shownMiddle}
      aria-valuetext={itemCount > 0 ? labelOf(shownMiddle) : undefined}
      data-testid={testId}
    >
      {shownRows.map((row) => (
        <div
          key={row}
          className={clsx(styles.row, row === shownMiddle && styles.middle)}
          style={{ '--row': row, '--length': lengthOf(labelOf(row)) } as CSSProperties}
          data-row={row}
        >
          <CorvaneText>{labelOf(row)}</CorvaneText>
        </div>
      ))}
    </div>
  );
}
