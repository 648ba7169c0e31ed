import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-result.module.css';

export type CorvaneResultType = 'success' | 'warning' | 'error' | 'info';

interface CorvaneResultProps {
  type?: CorvaneResultType;
  title: string;
  description?: string;
  actionLabel: string;
  onAction: () => void;
}

/** How a longer task ended, and the way on from here. */
export function CorvaneResult({
  type = 'success',
  title,
  description = '',
  actionLabel,
  onAction,
}: CorvaneResultProps) {
  return (
    <div className={styles.result}>
      <CorvaneIcon icon={type === 'error' ? 'failure' : type} size={64} color={type} />
      <CorvaneText as="h2" className={styles.title}>
        {title}
      </CorvaneText>
      {description.trim() && (
        <CorvaneText as="p" variant="secondary" className={styles.description}>
          {description}
        </CorvaneText>
      )}
      <CorvaneButton label={actionLabel} onPressed={onAction} className={styles.action} />
    </div>
  );
}
