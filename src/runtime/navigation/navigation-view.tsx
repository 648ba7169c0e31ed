import { type ReactNode, useSyncExternalStore } from 'react';
import styles from './navigation-view.module.css';
import type { Navigator } from './navigator.ts';
import { NavigatorContext } from './route-context.ts';
import { RouteLayer } from './route-layer.tsx';

interface NavigationViewProps {
  navigator: Navigator;
  /** The first route's content; it may change while pages lie above it. */
  root: ReactNode;
  /** Lies above all routes and is never out of reach: toasts. */
  overlay?: ReactNode;
}

/** Draws the whole stack of routes. */
export function NavigationView({ navigator, root, overlay }: NavigationViewProps) {
  const layers = useSyncExternalStore(navigator.subscribe, () => navigator.state);
  return (
    <NavigatorContext value={navigator}>
      <div className={styles.stack}>
        {layers.map((layer) => (
          <RouteLayer key={layer.route.id} navigator={navigator} layers={layers} layer={layer}>
            {layer.route === navigator.first ? root : layer.element}
          </RouteLayer>
        ))}
        <div className={styles.above}>{overlay}</div>
      </div>
    </NavigatorContext>
  );
}
