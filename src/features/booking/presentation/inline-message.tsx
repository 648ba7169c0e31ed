/*
 * Draws an icon with a short message, and a retry button only if the caller passes a handler for
 * it. The status role lets screen readers announce a new message without moving the focus.
 */
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './inline-message.module.css';

interface InlineMessageProps {
  icon: IconName;
  message: string;
  onRetry?: () => void;
}

/** A word on the booking, right below it. */
export const InlineMessage = ({ icon, message, onRetry }: InlineMessageProps) => (
  <div className={styles.message} role="status">
    <CorvaneIcon icon={icon} size={20} />
    <CorvaneText className={styles.text}>{message}</CorvaneText>
    {onRetry && <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />}
  </div>
);
