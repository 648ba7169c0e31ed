import { clsx } from 'clsx';
import { type CSSProperties, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { easeOutCubic } from '#runtime/gestures/tween.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-swipe-action-cell.module.css';
import { useSwipeActionGroup } from './corvane-swipe-action-group.tsx';
import { SwipeCell } from './swipe-cell.ts';

interface CorvaneSwipeActionCellProps {
  /** The row. It slides to the left and uncovers the action. */
  children: ReactNode;
  actionLabel: string;
  /** What is read aloud for the action: it says which row it is about. */
  semanticLabel?: string;
  actionIcon?: IconName;
  /** Without it the cell can't be swiped, and an open one closes. */
  onAction?: (() => void) | undefined;
  /** Tells this cell from the others of its `CorvaneSwipeActionGroup`. */
  cellId?: unknown;
  actionWidth?: number;
  borderRadius?: CSSProperties['borderRadius'];
  margin?: CSSProperties['margin'];
  testId?: string;
}

/** A row that a swipe to the left opens: `<CorvaneSwipeActionCell actionLabel="删除" onAction={remove}>…`. */
export function CorvaneSwipeActionCell({
  children,
  actionLabel,
  semanticLabel = actionLabel,
  actionIcon,
  onAction,
  cellId,
  actionWidth = 80,
  borderRadius,
  margin,
  testId,
}: CorvaneSwipeActionCellProps) {
  const frame = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  const ground = useRef<HTMLSpanElement>(null);
  const label = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  const isEnabled = onAction !== undefined;

  const group = useSwipeActionGroup();
  const cell = useMemo(
    () => new SwipeCell({ width: actionWidth, group, id: cellId }),
    [actionWidth, group, cellId],
  );

  useEffect(
    () =>
      cell.connect((value) => {
        const said = easeOutCubic(Math.max(0, (value - 0.12) / 0.88));
        draw(row.current, { x: -value * actionWidth });
        draw(ground.current, { opacity: easeOutCubic(Math.min(1, value * 3)) });
        draw(label.current, { x: (1 - said) * 12, opacity: said });
        setOpen(cell.isOpen);
      }),
    [cell, actionWidth],
  );

  useEffect(() => {
    if (isEnabled && row.current) return cell.follow(row.current);
    cell.close();
  }, [cell, isEnabled]);

  useEffect(() => {
    if (!isOpen) return;
    const closeFromOutside = ({ target }: PointerEvent) => {
      if (!frame.current?.contains(target as Node)) cell.close();
    };
    document.addEventListener('pointerdown', closeFromOutside, true);
    return () => document.removeEventListener('pointerdown', closeFromOutside, true);
  }, [cell, isOpen]);

  return (
    <div ref={frame} className={styles.cell} style={{ margin, borderRadius }} data-testid={testId}>
      <div
        ref={row}
        className={clsx(styles.row, isEnabled && styles.swipes)}
        // A tap on an open row only closes it.
        onClickCapture={(event) => {
          if (!cell.isOpen) return;
          event.stopPropagation();
          event.preventDefault();
          cell.close();
        }}
      >
        {children}
      </div>
      <CorvanePressable
        className={styles.action}
        style={{ width: actionWidth }}
        semanticLabel={semanticLabel}
        onPressed={
          onAction &&
          (() => {
            cell.close();
            onAction();
          })
        }
        // Who moves from button to button with a keyboard has no other way to open the cell.
        onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && cell.open()}
      >
        <span ref={ground} className={styles.ground} />
        <span ref={label} className={styles.label}>
          {actionIcon && <CorvaneIcon icon={actionIcon} />}
          <CorvaneText>{actionLabel}</CorvaneText>
        </span>
      </CorvanePressable>
    </div>
  );
}

function draw(element: HTMLElement | null, { x, opacity }: { x?: number; opacity?: number }) {
  if (!element) return;
  if (x !== undefined) element.style.transform = `translateX(${x}px)`;
  if (opacity !== undefined) element.style.opacity = `${opacity}`;
}
