import type { ReactNode } from 'react';
import {
  isOnStack,
  type Layers,
  topRoute,
  withClosed,
  withEntered,
  withOpened,
  withoutLeft,
} from './layers.ts';
import { Route, type RouteOptions } from './route.ts';

/**
 * The one stack of routes. Its first route is always there and shows whatever the application's root is now;
 * everything else is pushed on top and closed again.
 */
export class Navigator {
  #routeCount = 0;
  readonly #owner = {
    remove: (route: Route) => {
      if (route === this.first || !route.isOpen()) return false;
      this.#publish(withClosed(this.state, route));
      return true;
    },
    isOpen: (route: Route) => this.routes.includes(route),
    isTop: (route: Route) => this.top === route,
  };

  /** The route beneath all others. It can't be closed. */
  readonly first: Route = this.#createRoute({ name: 'first' });
  state: Layers = [{ route: this.first, element: null, phase: 'shown' }];
  readonly #listeners = new Set<() => void>();

  /** The routes on the stack, from the bottom up. */
  get routes(): readonly Route[] {
    return this.state.filter(isOnStack).map((layer) => layer.route);
  }

  get top(): Route {
    return topRoute(this.state) ?? this.first;
  }

  /** Puts `element` on top. The promise gives what the route was closed with, `undefined` if nothing was chosen. */
  push<R = void>(element: ReactNode, options: RouteOptions = {}): Promise<R | undefined> {
    const route = this.#createRoute<R>(options);
    this.#publish(withOpened(this.state, route as Route, element));
    return route.result;
  }

  /** Puts `element` in the place of the top route, which closes without a result once it is covered. */
  replace<R = void>(element: ReactNode, options?: RouteOptions): Promise<R | undefined> {
    const replaced = this.top;
    const result = this.push<R>(element, options);
    replaced.close();
    return result;
  }

  /** Closes everything above the first route, asking nobody. */
  popToFirst(): void {
    for (const route of this.routes.slice(1).reverse()) route.close();
  }

  /**
   * What every way back does: asks the top route's guards, then closes it. On the first route, which stays, it
   * calls `exit` instead. Answers whether something was left.
   */
  async back(exit?: () => void): Promise<boolean> {
    const route = this.top;
    if (!(await route.mayLeave()) || !route.isOpen()) return false;
    if (route === this.first) exit?.();
    else route.close();
    return route !== this.first || exit !== undefined;
  }

  /** For the view: the route's entrance animation is over. */
  markEntered(route: Route): void {
    this.#publish(withEntered(this.state, route));
    route.settleEntered();
  }

  /** For the view: the closed route has moved out. */
  markLeft(route: Route): void {
    this.#publish(withoutLeft(this.state, route));
  }

  /** Calls `listener` at once after every change. */
  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #createRoute<R>(options: RouteOptions): Route<R> {
    this.#routeCount += 1;
    return new Route<R>(this.#owner, `route-${this.#routeCount}`, options);
  }

  #publish(layers: Layers): void {
    this.state = layers;
    for (const listener of this.#listeners) listener();
  }
}
