import { createContext, useContext, useEffect, useRef } from 'react';
import type { Guard, Route } from './route.ts';

export const RouteContext = createContext<Route | undefined>(undefined);
export const IsTopContext = createContext(false);

/** The route that this component lies on; the same object on every render, to be asked in handlers. */
export function useRoute<R = unknown>(): Route<R> {
  const route = useContext(RouteContext);
  if (!route) throw new Error('This component lies on no route of a <NavigationView>');
  return route as Route<R>;
}

/**
 * Whether nothing lies above this component's route, for drawing: a film stops also beneath what the app has opened by itself,
 * which `route.isCurrent()` doesn't count.
 */
export function useIsTop(): boolean {
  return useContext(IsTopContext);
}

/** Asks `guard` before the person goes back from here, for as long as this component is mounted. */
export function useBackGuard(guard: Guard): void {
  const route = useRoute();
  const latest = useRef(guard);
  useEffect(() => {
    latest.current = guard;
  });
  useEffect(() => route.guard(() => latest.current()), [route]);
}
