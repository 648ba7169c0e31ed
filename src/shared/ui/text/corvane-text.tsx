import { clsx } from 'clsx';
import type { CSSProperties, ReactNode } from 'react';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-text.module.css';
import { moneyText, plainText } from './money-text.tsx';

/** `inherit` takes everything from what surrounds the text. */
export type CorvaneTextRole =
  'inherit' | 'pageTitle' | 'sectionTitle' | 'itemTitle' | 'body' | 'secondary' | 'caption' | 'label';

interface CorvaneTextProps {
  /** Plain text shows the amounts of money in it in the price font; elements are drawn as they are. */
  children: ReactNode;
  variant?: CorvaneTextRole;
  color?: Color;
  /** Ends a longer text with an ellipsis. From two lines on, larger letters get more lines for the same words. */
  maxLines?: number;
  /** Gives all figures one width, for numbers that change in place. */
  tabular?: boolean;
  /** The element, where the text is a paragraph or a heading of its own. */
  as?: 'span' | 'div' | 'p' | 'h1' | 'h2' | 'h3';
  /** What is read aloud in place of the text. */
  semanticsLabel?: string;
  className?: string;
  style?: CSSProperties;
  testId?: string;
}

/** Any text of the app. */
export function CorvaneText({
  children,
  variant = 'inherit',
  color,
  maxLines,
  tabular = false,
  as: Element = 'span',
  semanticsLabel,
  className,
  style,
  testId,
}: CorvaneTextProps) {
  // A line may end with a dot, never begin.
  const text = plainText(children)?.replaceAll(' ·', '\u00a0·');
  return (
    <Element
      className={clsx(
        styles[variant],
        tabular && styles.tabular,
        maxLines !== undefined && (maxLines === 1 ? styles.oneLine : styles.lines),
        className,
      )}
      style={{ color: cssColor(color), '--lines': maxLines, ...style } as CSSProperties}
      role={semanticsLabel === undefined ? undefined : 'img'}
      aria-label={semanticsLabel}
      data-testid={testId}
    >
      {moneyText(text ?? children)}
    </Element>
  );
}

/** A text that can be marked and copied: an order number, an address, a contact. */
export function CorvaneSelectableText({ className, ...text }: CorvaneTextProps) {
  return <CorvaneText className={clsx(styles.selectable, className)} {...text} />;
}
