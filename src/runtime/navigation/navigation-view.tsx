import type { ReactNode } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import styles from './navigation-view.module.css';
import { RouteLayer } from './route-layer.tsx';
import { routeStackProvider } from './route-stack.ts';

interface NavigationViewProps {
  /**
   * The first route's content. It may change while pages lie above it, if it is picked out here: what is inside
   * gets no changes while it is covered.
   */
  root: ReactNode;
  /** Lies above all routes and is never out of reach: toasts. */
  overlay?: ReactNode;
}

/** Draws the whole stack of routes. */
export function NavigationView({ root, overlay }: NavigationViewProps) {
  const layers = useValue(routeStackProvider);
  return (
    <div className={styles.stack}>
      {layers.map((layer, index) => (
        <RouteLayer key={layer.route.id} layers={layers} layer={layer}>
          {index === 0 ? root : layer.element}
        </RouteLayer>
      ))}
      <div className={styles.above}>{overlay}</div>
    </div>
  );
}
