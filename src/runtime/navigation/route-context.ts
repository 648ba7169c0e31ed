import { createContext, useContext, useEffect, useRef, useState } from 'react';
import { useProviders } from '#runtime/providers/index.ts';
import { type Navigator, navigatorProvider } from './navigator.ts';
import type { Guard, Route } from './route.ts';

export const RouteContext = createContext<Route | undefined>(undefined);
export const IsTopContext = createContext(false);

/**
 * A page's own `useStillHere`, for all that lies on it. An order's card or a button may go through what was done with it,
 * and its outcome is still to be told.
 */
export const StillHereContext = createContext<(() => boolean) | undefined>(undefined);

export function useNavigator(): Navigator {
  return useProviders().notifier(navigatorProvider);
}

/** The route that this component lies on; the same object on every render, to be asked in handlers. */
export function useRoute<R = unknown>(): Route<R> {
  const route = useContext(RouteContext);
  if (!route) throw new Error('This component lies on no route of a <NavigationView>');
  return route as Route<R>;
}

/** Whether this component's route is the top one, for drawing. Covered pages are updated as well. */
export function useIsTop(): boolean {
  return useContext(IsTopContext);
}

/**
 * Returns a function to ask after an await: whether the person is still on this page, or on this component where no page
 * surrounds it. They aren't once its route is closed, though it stays mounted while it moves out.
 */
export function useStillHere(): () => boolean {
  const route = useRoute();
  const isSurroundingHere = useContext(StillHereContext);
  const mounted = useRef(true);
  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);
  const [isHere] = useState(() => () => mounted.current && route.isOpen());
  return isSurroundingHere ?? isHere;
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

/** Returns the function that goes back from this very page, if it may, and answers whether the page is gone. */
export function useLeave(): () => Promise<boolean> {
  const navigator = useNavigator();
  const route = useRoute();
  return async () => {
    if (route.isTop()) await navigator.back();
    return !route.isOpen();
  };
}
