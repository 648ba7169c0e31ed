import { PageLoadError, type RouteFallbacks } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import styles from './page-fallbacks.module.css';

/** Shown instead of a page while its code loads, and when that or its rendering failed. */
export const pageFallbacks: RouteFallbacks = {
  loading: (
    <div className={styles.loading}>
      <CorvaneProgress />
    </div>
  ),
  failed: (retry, error) => (
    <CorvanePage appBar={<CorvaneAppBar />}>
      <CorvaneErrorState
        title="页面加载失败"
        message={error instanceof PageLoadError ? '请检查网络后重试' : '请稍后重试'}
        actionLabel="重新加载"
        onAction={retry}
      />
    </CorvanePage>
  ),
};
