import type { ReactNode } from 'react';
import styles from './chat-text-with-emoji.module.css';

/** What the system draws as a picture, with skin tones, joined and regional signs. A digit alone is none. */
const emoji =
  /(?:\p{Regional_Indicator}{2}|[0-9#*]\uFE0F?\u20E3|(?:\p{Emoji_Presentation}|\p{Emoji}\uFE0F|\p{Emoji_Modifier_Base})(?:\p{Emoji_Modifier}|\uFE0F)?(?:[\u{E0020}-\u{E007F}]+)?(?:\u200D\p{Emoji}(?:\p{Emoji_Modifier}|\uFE0F)?)*)+/gu;

/** A text of a chat, in which the emoji stand out a little from the words. */
export function chatTextWithEmoji(text: string): ReactNode {
  const parts: ReactNode[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(emoji)) {
    if (index > end) parts.push(text.slice(end, index));
    parts.push(
      <span key={index} className={styles.emoji}>
        {found}
      </span>,
    );
    end = index + found.length;
  }
  if (end === 0) return text;
  if (end < text.length) parts.push(text.slice(end));
  return parts;
}
