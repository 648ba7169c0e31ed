import type { ReactNode } from 'react';
import { Notifier, notifier } from '#runtime/providers/index.ts';
import {
  isOnStack,
  type Layers,
  topRoute,
  withClosed,
  withEntered,
  withOpened,
  withoutLeft,
} from './layers.ts';
import { Route, type RouteOptions, type RouteOwner } from './route.ts';

/**
 * The one stack of routes. Its first route is always there and shows whatever the application's root is now;
 * everything else is pushed on top and closed again.
 *
 * ```tsx
 * const coupon = await navigator.push<Coupon>(<CouponList />, { kind: 'sheet', label: '选择优惠券' });
 * ```
 */
export class Navigator extends Notifier<Layers> {
  #routeCount = 0;
  readonly #owner: RouteOwner = {
    remove: (route) => {
      if (route === this.first || !route.isOpen()) return false;
      this.state = withClosed(this.state, route);
      return true;
    },
    isOpen: (route) => this.routes.includes(route),
    isTop: (route) => this.top === route,
  };

  /** The route beneath all others. It can't be closed. */
  readonly first: Route = this.#createRoute({ name: 'first' });

  build(): Layers {
    return [{ route: this.first, element: null, phase: 'shown' }];
  }

  /** The routes on the stack, from the bottom up. */
  get routes(): readonly Route[] {
    return this.state.filter(isOnStack).map((layer) => layer.route);
  }

  get top(): Route {
    return topRoute(this.state);
  }

  /** Puts `element` on top. Resolves to what the route was closed with, `undefined` if nothing was chosen. */
  push<R = void>(element: ReactNode, options: RouteOptions = {}): Promise<R | undefined> {
    const { name, subject } = this.top.options;
    if (subject !== undefined && subject === options.subject && name === options.name) {
      return this.top.result as Promise<R | undefined>;
    }
    return this.#open(element, options);
  }

  /**
   * Puts `element` in the place of a page, which closes without a result. One beneath others only closes: the person is
   * elsewhere by now.
   */
  replace(page: Pick<Route, 'isTop' | 'close'>, element: ReactNode, options: RouteOptions = {}): void {
    if (page.isTop()) void this.#open(element, options);
    page.close();
  }

  /** Closes everything above the first route, asking nobody. */
  popToFirst(): void {
    for (const route of this.routes.slice(1).reverse()) route.close();
  }

  /**
   * What every way back does: asks the top route's guards, then closes it. The first route stays; `exit` is called
   * instead.
   */
  async back(exit?: () => Promise<void>): Promise<void> {
    const route = this.top;
    if (!(await route.mayLeave()) || !route.isTop()) return;
    if (route === this.first) await exit?.();
    else route.close();
  }

  /** Resolves when nothing that was closed can be seen any more. */
  async cleared(): Promise<void> {
    const isCleared = (layers: Layers) => layers.every(isOnStack);
    if (isCleared(this.state)) return;
    await new Promise<void>((resolve) => {
      const stop = this.ref.listen(navigatorProvider, (layers) => {
        if (!isCleared(layers)) return;
        stop();
        resolve();
      });
    });
  }

  /** For the view: the route's entrance animation is over. */
  markEntered(route: Route): void {
    this.state = withEntered(this.state, route);
    route.settleEntered();
  }

  /** For the view: the closed route has moved out. */
  markLeft(route: Route): void {
    this.state = withoutLeft(this.state, route);
  }

  #open<R>(element: ReactNode, options: RouteOptions): Promise<R | undefined> {
    const route = this.#createRoute<R>(options);
    this.state = withOpened(this.state, route as Route, element);
    return route.result;
  }

  #createRoute<R>(options: RouteOptions): Route<R> {
    this.#routeCount += 1;
    return new Route<R>(this.#owner, `route-${this.#routeCount}`, options);
  }
}

/**
 * The application's navigator. Listen to it to learn what lies on top; `topRoute` picks that from its state:
 *
 * ```ts
 * ref.listen(navigatorProvider, (layers) => report(topRoute(layers).name));
 * ```
 */
export const navigatorProvider = notifier('navigator', () => new Navigator(), { keep: true });
