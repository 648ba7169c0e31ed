import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneSheetCloseButton } from '../buttons/corvane-sheet-close-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-picker-sheet-header.module.css';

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
