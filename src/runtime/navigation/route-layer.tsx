import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { isBeneathPage, isCovered, type Layer, type Layers, topRoute } from './layers.ts';
import styles from './navigation-view.module.css';
import type { Navigator } from './navigator.ts';
import type { Route } from './route.ts';
import { RouteBoundary } from './route-boundary.tsx';
import { IsTopContext, RouteContext } from './route-context.ts';

/** Where a layer stands, or moves to. The style sheet knows what that means for each kind of route. */
type Pose = 'away' | 'resting' | 'beneath';

function poseOf(layers: Layers, layer: Layer): Pose {
  if (layer.phase === 'leaving') return 'away';
  return isBeneathPage(layers, layer) ? 'beneath' : 'resting';
}

interface RouteLayerProps {
  navigator: Navigator;
  layers: Layers;
  layer: Layer;
  children: ReactNode;
}

/** Draws one route: its barrier if it has one, its surface, and the way both come and go. */
export function RouteLayer({ navigator, layers, layer, children }: RouteLayerProps) {
  const { route, phase } = layer;
  const frame = useRef<HTMLDivElement>(null);
  const surface = useRef<HTMLDivElement>(null);
  const isTop = topRoute(layers) === route;
  const pose = poseOf(layers, layer);
  const [firstPose] = useState(phase === 'entering' ? 'away' : pose);
  const covered = isCovered(layers, layer);

  useInertBeneath(navigator, route, frame);
  useFocusWhenTop(isTop, surface);
  useLayoutEffect(() => {
    if (!frame.current || !surface.current) return;
    // The browser has to see where the layer stands now, or there is nothing to move from.
    getComputedStyle(surface.current).getPropertyValue('transform');
    frame.current.dataset.pose = pose;
    if (phase === 'entering') return whenStill(surface.current, () => navigator.markEntered(route));
    if (phase === 'leaving') return whenStill(surface.current, () => navigator.markLeft(route));
  }, [navigator, route, phase, pose]);

  return (
    <div
      ref={frame}
      className={`${styles.layer} ${styles[route.kind]}`}
      data-pose={firstPose}
      data-route={route.name}
    >
      <Barrier navigator={navigator} route={route} />
      <div
        ref={surface}
        className={covered ? `${styles.surface} ${styles.covered}` : styles.surface}
        tabIndex={-1}
        {...semanticsOf(route)}
      >
        <RouteContext value={route}>
          <IsTopContext value={isTop}>
            <RouteBoundary>{children}</RouteBoundary>
          </IsTopContext>
        </RouteContext>
      </div>
    </div>
  );
}

function semanticsOf({ kind, options, titleId }: Route) {
  if (kind !== 'dialog' && kind !== 'sheet') return {};
  const name = options.label ? { 'aria-label': options.label } : { 'aria-labelledby': titleId };
  return { role: 'dialog', 'aria-modal': true, ...name };
}

function Barrier({ navigator, route }: { navigator: Navigator; route: Route }) {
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
      onClick={() => void navigator.back()}
    />
  );
}

/**
 * Keeps everything but the top route out of reach, from the very moment another one is pushed: a second tap may
 * arrive before React has drawn anything.
 */
function useInertBeneath(navigator: Navigator, route: Route, frame: React.RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const update = () => {
      if (frame.current) frame.current.inert = !route.isTop();
    };
    update();
    return navigator.subscribe(update);
  }, [navigator, route, frame]);
}

function useFocusWhenTop(isTop: boolean, surface: React.RefObject<HTMLElement | null>) {
  const lastFocused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const root = surface.current;
    if (!isTop || !root) return;
    if (!root.contains(document.activeElement)) {
      lastFocused.current?.focus({ preventScroll: true });
      if (!root.contains(document.activeElement)) root.focus({ preventScroll: true });
    }
    const remember = () => {
      const focused = document.activeElement;
      lastFocused.current = focused instanceof HTMLElement && root.contains(focused) ? focused : null;
    };
    root.addEventListener('focusin', remember);
    return () => root.removeEventListener('focusin', remember);
  }, [isTop, surface]);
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
