import { clsx } from 'clsx';
import { useState } from 'react';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-app-bar-search-field.module.css';

interface CorvaneAppBarSearchFieldProps {
  hintText: string;
  /** The text, which the page keeps in a state of its own. */
  value: string;
  /** Not called while a word is still being composed, in pinyin for example. */
  onChanged: (text: string) => void;
  /** The keyboard's search key was pressed, which also puts the keyboard away. */
  onSubmitted?: () => void;
  /** Offers a cross while there is text. */
  onClear?: () => void;
  autoFocus?: boolean;
  width?: string;
  /** Chats and banks are searched in a larger one. */
  isLarge?: boolean;
  testId?: string;
}

/** The search box of an app bar. It takes 45 % of the screen's width unless given another one. */
export function CorvaneAppBarSearchField({
  hintText,
  value,
  onChanged,
  onSubmitted,
  onClear,
  autoFocus,
  width,
  isLarge = false,
  testId,
}: CorvaneAppBarSearchFieldProps) {
  const [composed, setComposed] = useState<string>();
  return (
    <div className={clsx(styles.field, isLarge && styles.large)} style={{ width }}>
      <CorvaneIcon icon="search" size={isLarge ? 20 : 18} color="onSurfaceVariant" className={styles.glass} />
      <input
        className={styles.input}
        type="search"
        enterKeyHint="search"
        // The browser's profile would keep what somebody looked for.
        autoComplete="off"
        placeholder={hintText}
        aria-label={hintText}
        value={composed ?? value}
        onChange={({ target, nativeEvent }) => {
          if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
          else onChanged(target.value);
        }}
        onCompositionEnd={({ currentTarget }) => {
          setComposed(undefined);
          onChanged(currentTarget.value);
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          event.currentTarget.blur();
          onSubmitted?.();
        }}
        // biome-ignore lint/a11y/noAutofocus: a page that only searches is opened to type into it
        autoFocus={autoFocus}
        data-testid={testId}
      />
      {onClear && (composed ?? value) && (
        <CorvaneIconButton
          icon="close"
          iconSize={isLarge ? 18 : 16}
          size="medium"
          color="onSurfaceVariant"
          semanticLabel="清空搜索"
          onPressed={onClear}
        />
      )}
    </div>
  );
}

interface CorvaneAppBarSearchEntryProps {
  hintText: string;
  onTap: () => void;
  width?: string;
  testId?: string;
}

/** Looks like the search field and opens the page that has one. */
export function CorvaneAppBarSearchEntry({ hintText, onTap, width, testId }: CorvaneAppBarSearchEntryProps) {
  return (
    <CorvanePressable className={styles.field} style={{ width }} onPressed={onTap} testId={testId}>
      <CorvaneIcon icon="search" size={18} color="onSurfaceVariant" className={styles.glass} />
      <CorvaneText maxLines={1} color="onSurfaceVariant">
        {hintText}
      </CorvaneText>
    </CorvanePressable>
  );
}
