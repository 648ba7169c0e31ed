import { type ComponentType, createElement, type ReactElement, use, useEffect, useState } from 'react';
import { fetchedAhead } from '../fetch-ahead.ts';
import { RouteFallbacksContext } from './route-boundary.tsx';

/** A page's code could not be fetched; mostly the network is gone. */
export class PageLoadError extends Error {
  override readonly name = 'PageLoadError';
}

/** Makes the page's element. */
interface LazyPage<P> {
  (...props: Partial<P> extends P ? [props?: P] : [props: P]): ReactElement<P>;
  /** Fetches the code of a page that is about to open, so that it shows at once. */
  preload: () => void;
}

/**
 * A page whose code is fetched when it is first opened. Returns the function that makes its element:
 *
 *     const orderDetail = lazyPage(() => import('./presentation/order-detail-page.tsx').then((m) => m.OrderDetailPage));
 *     navigator.push(orderDetail({ order }));
 */
export function lazyPage<P extends object>(load: () => Promise<ComponentType<P>>): LazyPage<P> {
  let loaded: ComponentType<P> | undefined;
  const fetchCode = fetchedAhead(async () => {
    loaded = await load();
  });

  // React's own `lazy` keeps a failure for good, and holds back what has loaded until its fallback was seen a while.
  // biome-ignore lint/correctness/noComponentHookFactories: made once for each page, beside the page's opener
  function LazyPage(props: P) {
    const { loading } = use(RouteFallbacksContext);
    const [, setSettled] = useState(false);
    const [failure, setFailure] = useState<PageLoadError>();
    useEffect(() => {
      if (loaded) return;
      fetchCode().then(
        () => setSettled(true),
        (cause) => setFailure(new PageLoadError('页面加载失败，请检查网络后重试', { cause })),
      );
    }, []);
    if (failure) throw failure;
    return loaded ? createElement(loaded, props) : loading;
  }

  const create = (props?: P) => createElement(LazyPage, props as P);
  // A failure shows when the page opens, which tries again.
  return Object.assign(create, { preload: () => void fetchCode().catch(() => {}) });
}
