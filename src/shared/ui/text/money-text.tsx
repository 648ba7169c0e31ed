import type { ReactNode } from 'react';
import styles from './money-text.module.css';

/** An amount with its yen sign, or a number in front of 元 or 折. */
const moneyPattern =
  /[+\-−]?[¥￥]\s*(?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d+)?|[+\-−]?(?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d+)?(?=\s*[元折])/g;

/** Splits a text at the money in it: `['满', '99', '元可用']`. Every second piece is an amount. */
export function splitAtMoney(text: string) {
  const pieces: string[] = [];
  let end = 0;
  for (const match of text.matchAll(moneyPattern)) {
    pieces.push(text.slice(end, match.index), match[0]);
    end = match.index + match[0].length;
  }
  return [...pieces, text.slice(end)];
}

/** Draws the amounts of a plain text in the price font and leaves anything else alone. */
export function moneyText(children: ReactNode): ReactNode {
  const text = plainText(children);
  const pieces = text === undefined ? [] : splitAtMoney(text);
  if (pieces.length < 2) return children;
  return pieces.map((piece, place) =>
    place % 2 === 0 ? (
      piece
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text have nothing else to tell them apart
      <span key={place} className={styles.figures}>
        {piece}
      </span>
    ),
  );
}

/** React hands over `满{limit}元` as several children. */
export function plainText(children: ReactNode) {
  const parts = Array.isArray(children) ? children : [children];
  return parts.every((part) => typeof part === 'string' || typeof part === 'number')
    ? parts.join('')
    : undefined;
}
