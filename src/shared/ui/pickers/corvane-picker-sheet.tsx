import type { CSSProperties, ReactNode } from 'react';
import styles from './corvane-picker-sheet.module.css';
import { CorvanePickerSheetHeader } from './corvane-picker-sheet-header.tsx';

interface CorvanePickerSheetProps {
  title: string;
  /** As a share of the screen: 0.62. A sheet without it is as high as its content. */
  height?: number;
  children: ReactNode;
  testId?: string;
}

/** The base of every sheet to choose from. Push it as a `sheet`. */
export function CorvanePickerSheet({ title, height, children, testId }: CorvanePickerSheetProps) {
  const style: CSSProperties = { height: height && `${height * 100}vh` };
  return (
    <div className={styles.sheet} style={style} data-testid={testId}>
      <CorvanePickerSheetHeader title={title} />
      {children}
    </div>
  );
}
