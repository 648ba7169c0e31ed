import { host } from '#platform/host/index.ts';
import type { RouteStack } from './route-stack.ts';

/**
 * Lets the phone's back button, and what does its job in a browser, lead back through the routes. On the first one
 * the app steps into the background. Returns the function that undoes it.
 */
export function connectBackButton(routes: RouteStack): () => void {
  const platform = 'cn.kestrafe.customer/platform';
  return host.handle(platform, 'back', () => routes.back(() => host.invoke(platform, 'moveToBackground')));
}
