import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './order-error-notice.module.css';

/** Says above an old copy of an order why there is no newer one. */
export const OrderErrorNotice = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <div className={styles.notice} role="alert">
    <CorvaneIcon icon="warning" size={20} />
    <CorvaneText className={styles.message}>{message}</CorvaneText>
    <CorvaneButton type="text" size="small" label="重试" onPressed={onRetry} />
  </div>
);
