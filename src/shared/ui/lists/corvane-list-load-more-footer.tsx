import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '../states/corvane-circular-progress.tsx';
import styles from './corvane-list-load-more-footer.module.css';

interface CorvaneListLoadMoreFooterProps {
  isLoading: boolean;
  /** Why the next page didn't come. */
  error: unknown;
  onRetry: () => void;
}

/** The last row of a list that loads page by page. Nothing is left of it at the end of the list. */
export function CorvaneListLoadMoreFooter({ isLoading, error, onRetry }: CorvaneListLoadMoreFooterProps) {
  if (isLoading) {
    return (
      <div className={styles.loading}>
        <CorvaneCircularProgress strokeWidth={2.25} />
      </div>
    );
  }
  if (error === undefined) return null;
  return (
    <div className={styles.failed}>
      <CorvaneButton type="text" size="small" icon="refresh" label="加载失败，点击重试" onPressed={onRetry} />
    </div>
  );
}
