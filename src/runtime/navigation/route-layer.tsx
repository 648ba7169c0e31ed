import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { ListenerActivity, useProviders } from '#runtime/providers/index.ts';
import { useFocusOnTop } from './focus.ts';
import { isBeneathPage, isCovered, type Layer, type Layers, topRoute } from './layers.ts';
import styles from './navigation-view.module.css';
import { useIgnoreDoubleTap, useReachOnlyOnTop } from './reach.ts';
import type { Route } from './route.ts';
import { RouteBoundary } from './route-boundary.tsx';
import { IsTopContext, RouteContext } from './route-context.ts';
import { routeStackProvider } from './route-stack.ts';

/** Where a layer is, or moves to. The style sheet knows what that means for each kind of route. */
type Pose = 'away' | 'resting' | 'beneath';

function poseOf(layers: Layers, layer: Layer): Pose {
  if (layer.phase === 'leaving') return 'away';
  return isBeneathPage(layers, layer) ? 'beneath' : 'resting';
}

interface RouteLayerProps {
  layers: Layers;
  layer: Layer;
  children: ReactNode;
}

/** Draws one route: its barrier if it has one, its surface, and the way both come and go. */
export function RouteLayer({ layers, layer, children }: RouteLayerProps) {
  const stack = useProviders().notifier(routeStackProvider);
  const { route, phase } = layer;
  const frame = useRef<HTMLDivElement>(null);
  const surface = useRef<HTMLDivElement>(null);
  const isTop = topRoute(layers) === route;
  const pose = poseOf(layers, layer);
  const [firstPose] = useState(phase === 'entering' ? 'away' : pose);
  const covered = isCovered(layers, layer);

  useReachOnlyOnTop(route, frame);
  useIgnoreDoubleTap(route, frame);
  useFocusOnTop(route, isTop, surface);
  useLayoutEffect(() => {
    if (!frame.current || !surface.current) return;
    // The browser has to see where the layer is now, or there is nothing to move from.
    getComputedStyle(surface.current).getPropertyValue('opacity');
    frame.current.dataset.pose = pose;
    if (phase === 'entering') return whenStill(surface.current, () => stack.markEntered(route));
    if (phase === 'leaving') return whenStill(surface.current, () => stack.markLeft(route));
  }, [stack, route, phase, pose]);

  return (
    <div
      ref={frame}
      className={`${styles.layer} ${styles[route.kind]}`}
      data-pose={firstPose}
      data-route={route.name}
    >
      <Barrier route={route} />
      <div
        ref={surface}
        className={covered ? `${styles.surface} ${styles.covered}` : styles.surface}
        tabIndex={-1}
        {...semanticsOf(route)}
      >
        <RouteContext value={route}>
          <IsTopContext value={isTop}>
            {/* What leaves shows no changes either: after a sign-out it would load without a session. */}
            <ListenerActivity active={!covered && phase !== 'leaving'}>
              <RouteBoundary>{children}</RouteBoundary>
            </ListenerActivity>
          </IsTopContext>
        </RouteContext>
      </div>
    </div>
  );
}

function semanticsOf({ kind, options, titleId, textId }: Route) {
  if (kind === 'page') return { role: 'group', 'aria-labelledby': titleId };
  if (kind !== 'dialog' && kind !== 'sheet') return {};
  const name = options.label ? { 'aria-label': options.label } : { 'aria-labelledby': titleId };
  return { role: 'dialog', 'aria-modal': true, 'aria-describedby': textId, ...name };
}

function Barrier({ route }: { route: Route }) {
  if (route.kind === 'page' || route.kind === 'overlay') return null;
  const { dismissible = true, barrierColor } = route.options;
  const style = barrierColor ? { background: barrierColor } : undefined;
  if (!dismissible) return <div className={styles.barrier} style={style} />;
  return (
    <button
      type="button"
      className={styles.barrier}
      style={style}
      aria-label="关闭"
      tabIndex={-1}
      onClick={() => void route.back()}
    />
  );
}

/** Calls `then` when the element's transitions have ended. Returns the function that calls it off. */
function whenStill(element: HTMLElement, then: () => void): () => void {
  let wanted = true;
  void Promise.allSettled(element.getAnimations().map((animation) => animation.finished)).then(() => {
    if (wanted) then();
  });
  return () => {
    wanted = false;
  };
}
