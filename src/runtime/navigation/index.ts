export { connectBackButton } from './back-button.ts';
export { InnerRoute } from './inner-route.tsx';
export { topRoute } from './layers.ts';
export { lazyPage, PageLoadError } from './lazy-page.tsx';
export { NavigationView } from './navigation-view.tsx';
export type { Navigator, OpenPage, Route } from './route.ts';
export { RouteBoundary, type RouteFallbacks, RouteFallbacksContext } from './route-boundary.tsx';
export { IsTopContext, useBackGuard, useIsTop, useRoute } from './route-context.ts';
export { type RouteStack, routeStackProvider } from './route-stack.ts';
