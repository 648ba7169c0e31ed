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
import { type Navigator, Route, type RouteOptions, type RouteOwner } from './route.ts';

/**
 * The one stack of routes. Its first route is always there and shows whatever the app's root is now;
 * everything else is pushed on top and closed again. Pages open others by their own `useRoute()`: the stack
 * opens what belongs to no page, wherever the person is.
 */
export class RouteStack extends Notifier<Layers> implements Navigator {
  #routeCount = 0;
  readonly #owner: RouteOwner = {
    push: async <R>(route: Route, element: ReactNode, options?: RouteOptions) => {
      const result = await this.push<R>(element, options);
      return route.isOpen() ? result : undefined;
    },
    remove: (route) => {
      if (route === this.first || !route.isOpen()) return false;
      this.state = withClosed(this.state, route);
      return true;
    },
    back: async (route) => {
      if (route === this.top) await this.back();
    },
    isOpen: (route) => this.routes.includes(route),
    isCurrent: (route) => {
      const [bottom, ...above] = this.routes.slice(this.routes.indexOf(route));
      return bottom === route && above.every(({ options }) => options.byItself);
    },
    isFirst: (route) => this.first === route,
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

  /** The route that can be touched. */
  get top(): Route {
    return topRoute(this.state);
  }

  /**
   * Opens what nobody has asked for, such as the offer of a new version, above whatever people are doing. It is no page to
   * which they have gone on: `isCurrent()` doesn't count it, and what they open meanwhile comes beneath it.
   */
  readonly byItself: Navigator = {
    push: (element, options) => this.push(element, { ...options, byItself: true }),
  };

  push<R = void>(element: ReactNode, options: RouteOptions = {}): Promise<R | undefined> {
    const shown = this.routes.find((route) => route.isCurrent()) ?? this.first;
    const { name, subject } = shown.options;
    if (subject !== undefined && subject === options.subject && name === options.name) {
      return shown.result as Promise<R | undefined>;
    }
    const route = this.#createRoute<R>(options);
    this.state = withOpened(this.state, route as Route, element);
    return route.result;
  }

  /** Closes all pages above the first one, asking nobody. What the app has opened by itself stays to be read. */
  popToFirst(): void {
    const opened = this.routes.slice(1).filter(({ options }) => !options.byItself);
    for (const route of opened.reverse()) route.close();
  }

  /**
   * What every way back does: asks the top route's guards, then closes it. The first route stays; `exit` is called
   * instead.
   */
  async back(exit?: () => Promise<void>): Promise<void> {
    const route = this.top;
    if (!(await route.mayLeave()) || route !== this.top) return;
    if (route === this.first) await exit?.();
    else route.close();
  }

  /** Resolves when nothing that was closed can be seen any more. */
  async cleared(): Promise<void> {
    const isCleared = (layers: Layers) => layers.every(isOnStack);
    if (isCleared(this.state)) return;
    await new Promise<void>((resolve) => {
      const stop = this.ref.listen(routeStackProvider, (layers) => {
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

  #createRoute<R>(options: RouteOptions): Route<R> {
    this.#routeCount += 1;
    return new Route<R>(this.#owner, `route-${this.#routeCount}`, options);
  }
}

/**
 * The app's stack of routes. Listen to it to learn what lies on top; `topRoute` picks that from its state:
 *
 * ```ts
 * ref.listen(routeStackProvider, (layers) => report(topRoute(layers).name));
 * ```
 */
export const routeStackProvider = notifier('routeStack', () => new RouteStack(), { keep: true });
