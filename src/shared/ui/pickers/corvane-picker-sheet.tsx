import type { CSSProperties, ReactNode } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneSheetCloseButton } from '../buttons/corvane-sheet-close-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-picker-sheet.module.css';

interface CorvanePickerSheetProps {
  title: string;
  /** As a share of the screen: 0.62. A sheet without it is as high as its content. */
  height?: number;
  /** In pixels, for tall screens. */
  maxHeight?: number;
  children: ReactNode;
}

/** The base of every sheet to choose from. Push it as a `sheet`. */
export function CorvanePickerSheet({ title, height, maxHeight, children }: CorvanePickerSheetProps) {
  const style: CSSProperties = { height: height && `${height * 100}vh`, maxHeight };
  return (
    <div className={styles.sheet} style={style}>
      <CorvanePickerSheetHeader title={title} />
      {children}
    </div>
  );
}

/** The top of a sheet: its title, and a cross that closes it. The handle above them is only a picture. */
export function CorvanePickerSheetHeader({ title }: { title: string }) {
  const route = useRoute();
  return (
    <header className={styles.header}>
      <span className={styles.handle} />
      <div className={styles.controls} data-testid="corvanePickerHeaderControls">
        <h2 id={route.titleId} className={styles.title}>
          <CorvaneText maxLines={1}>{title}</CorvaneText>
        </h2>
        <CorvaneSheetCloseButton onPressed={() => route.close()} />
      </div>
    </header>
  );
}
