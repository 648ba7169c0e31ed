export { connectBackButton } from './back-button.ts';
export { topRoute } from './layers.ts';
export { lazyPage, PageLoadError } from './lazy-page.tsx';
export { NavigationView } from './navigation-view.tsx';
export { type Navigator, navigatorProvider } from './navigator.ts';
export type { Route } from './route.ts';
export { RouteBoundary, type RouteFallbacks, RouteFallbacksContext } from './route-boundary.tsx';
export {
  IsTopContext,
  StillHereContext,
  useBackGuard,
  useIsTop,
  useLeave,
  useNavigator,
  useRoute,
  useStillHere,
} from './route-context.ts';
