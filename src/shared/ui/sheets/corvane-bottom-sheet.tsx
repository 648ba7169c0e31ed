import { clsx } from 'clsx';
import { type ReactNode, useRef } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-bottom-sheet.module.css';
import { type SheetHeights, useSheetDrag } from './use-sheet-drag.ts';

export interface CorvaneBottomSheetProps {
  /** One without it says by the `label` of its route what it is. */
  title?: string;
  /** Beside the title: a status, or a `CorvaneSheetCloseButton`. */
  trailing?: ReactNode;
  hasHandle?: boolean;
  /** As a share of the screen: 0.72. A sheet without it is as high as its content. */
  height?: number;
  /** Between which it can be dragged. */
  heights?: SheetHeights;
  /** For its padding, and for the room between what stands on it. */
  className?: string;
  children: ReactNode;
  testId?: string;
}

/**
 * A sheet that closes when it is dragged down. Push it as a `sheet`.
 *
 * ```tsx
 * navigator.push(<CorvaneBottomSheet title="提现详情" trailing={<Status />}>…</CorvaneBottomSheet>, { kind: 'sheet' });
 * ```
 */
export function CorvaneBottomSheet({
  title,
  trailing,
  hasHandle = false,
  height,
  heights,
  className,
  children,
  testId,
}: CorvaneBottomSheetProps) {
  const route = useRoute();
  const sheet = useRef<HTMLDivElement>(null);
  useSheetDrag(sheet, heights);
  return (
    <div
      ref={sheet}
      className={clsx(styles.sheet, className)}
      style={{ height: height && `${height * 100}vh` }}
      data-testid={testId}
    >
      {hasHandle && <span className={styles.handle} />}
      {title && (
        <header className={styles.header}>
          <h2 id={route.titleId}>
            <CorvaneText variant="sectionTitle">{title}</CorvaneText>
          </h2>
          {trailing}
        </header>
      )}
      {children}
    </div>
  );
}
