import { createContext, type ReactNode, Suspense, use } from 'react';
import { FailureBoundary } from '../failure-boundary.tsx';
import { useRoute } from './route-context.ts';

export interface RouteFallbacks {
  /** Shown while a route's content loads. */
  loading: ReactNode;
  /** Shown when it failed; `retry` draws the content again. */
  failed: (retry: () => void, error: unknown) => ReactNode;
}

export const RouteFallbacksContext = createContext<RouteFallbacks>({
  loading: null,
  failed: (retry) => <LoadFailure retry={retry} />,
});

/** Keeps the loading and the failure of a route, or of a tab, within it. */
export function RouteBoundary({ children }: { children: ReactNode }) {
  const { loading, failed } = use(RouteFallbacksContext);
  return (
    <FailureBoundary failed={failed}>
      <Suspense fallback={loading}>{children}</Suspense>
    </FailureBoundary>
  );
}

function LoadFailure({ retry }: { retry: () => void }) {
  const route = useRoute();
  return (
    <div
      role="alert"
      style={{ display: 'grid', placeContent: 'center', gap: 16, height: '100%', padding: 24 }}
    >
      <p>页面加载失败，请重试</p>
      <button type="button" onClick={retry}>
        重试
      </button>
      {!route.isFirst() && (
        <button type="button" onClick={() => route.close()}>
          返回
        </button>
      )}
    </div>
  );
}
