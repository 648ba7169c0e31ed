export { NavigationView } from './navigation-view.tsx';
export { Navigator } from './navigator.ts';
export type { Guard, Route, RouteKind, RouteOptions } from './route.ts';
export { type RouteFallbacks, RouteFallbacksContext } from './route-boundary.tsx';
export { useBackGuard, useIsTop, useNavigator, useRoute, useStillHere } from './route-context.ts';
