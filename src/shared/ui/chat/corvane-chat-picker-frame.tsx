import type { ReactNode } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneSheetCloseButton } from '../buttons/corvane-sheet-close-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-chat-picker-frame.module.css';

interface CorvaneChatPickerFrameProps<T> {
  title: string;
  subtitle?: string;
  closeLabel?: string;
  items: readonly T[];
  itemKey: (item: T) => string;
  itemBuilder: (item: T) => ReactNode;
  /** Comes after the last row: that there are none, or how to get more. */
  footer?: ReactNode;
  /** Cards stand apart by themselves; rows get lines between them. */
  hasCards?: boolean;
}

/** The sheet from which something is chosen to be sent into a chat. */
export function CorvaneChatPickerFrame<T>({
  title,
  subtitle,
  closeLabel = '关闭',
  items,
  itemKey,
  itemBuilder,
  footer,
  hasCards = false,
}: CorvaneChatPickerFrameProps<T>) {
  const route = useRoute();
  return (
    <div className={styles.sheet}>
      <header className={styles.header}>
        <h2 id={route.titleId}>{title}</h2>
        <CorvaneSheetCloseButton semanticLabel={closeLabel} onPressed={() => route.close()} />
      </header>
      {subtitle && (
        <CorvaneText as="p" className={styles.subtitle}>
          {subtitle}
        </CorvaneText>
      )}
      <ul className={hasCards ? styles.cards : styles.rows}>
        {items.map((item) => (
          <li key={itemKey(item)}>{itemBuilder(item)}</li>
        ))}
        {footer && <li>{footer}</li>}
      </ul>
    </div>
  );
}
