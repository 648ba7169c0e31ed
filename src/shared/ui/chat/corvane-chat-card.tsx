import { clsx } from 'clsx';
import type { MouseEvent, ReactNode } from 'react';
import styles from './corvane-chat-card.module.css';

interface CorvaneChatCardProps {
  /** What the card's own button does: a tap anywhere else does it, too. */
  onTap?: (() => void) | undefined;
  className?: string | undefined;
  children: ReactNode;
}

/** Something that was shared in a chat, on the ground of a `softCard` bubble. */
export function CorvaneChatCard({ onTap, className, children }: CorvaneChatCardProps) {
  const tap = (event: MouseEvent) => {
    if (!(event.target as Element).closest('button')) onTap?.();
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: its button does the same
    <div className={clsx(styles.card, onTap && styles.tappable, className)} onClick={tap}>
      {children}
    </div>
  );
}
