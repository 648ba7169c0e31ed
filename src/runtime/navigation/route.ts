import type { ReactNode } from 'react';

/**
 * A `page` fills the screen and hides what lies beneath it. An `overlay` is a page that can be seen through.
 * A `dialog` floats in the middle, a `sheet` stands on the bottom edge, a `menu` places itself; each lies on a
 * barrier that closes it when tapped.
 */
type RouteKind = 'page' | 'overlay' | 'dialog' | 'sheet' | 'menu';

export interface RouteOptions {
  /** `page` unless said otherwise. */
  kind?: RouteKind;
  /** What observers and tests know the route by. */
  name?: string;
  /**
   * What a page of this name shows, such as the id of an order. While that lies on top, it isn't opened again: several
   * notifications may lead to it.
   */
  subject?: string;
  /** What a screen reader calls a dialog or sheet that has no heading with the id `route.titleId`. */
  label?: string;
  /** Whether a tap on the barrier goes back; true unless said otherwise. The back button always may. */
  dismissible?: boolean;
  /** The barrier's colour where the usual one doesn't fit. */
  barrierColor?: string;
  /** The app opens it by itself: see `RouteStack`. */
  byItself?: boolean;
}

/** What opens pages: the page on which somebody has asked for another one, or the whole stack for what belongs to no page. */
export interface Navigator {
  /** Puts `element` on top. Resolves to what the route was closed with, `undefined` if nothing was chosen. */
  push<R = void>(element: ReactNode, options?: RouteOptions): Promise<R | undefined>;
}

/** Opens a certain page. */
export type OpenPage = (navigator: Navigator) => unknown;

/** Answers whether the person may leave now; it may ask them first. */
export type Guard = () => boolean | Promise<boolean>;

/** What a route needs of the stack that it lies on. */
export interface RouteOwner {
  /** Opens `element` for this route, and resolves to what was chosen there if that is still wanted. */
  push<R>(route: Route, element: ReactNode, options?: RouteOptions): Promise<R | undefined>;
  /** Answers whether the route was on the stack and could go. */
  remove(route: Route): boolean;
  /** Goes back from this very route, if its guards agree. */
  back(route: Route): Promise<unknown>;
  isOpen(route: Route): boolean;
  isCurrent(route: Route): boolean;
  isFirst(route: Route): boolean;
}

/**
 * One entry of the stack, the same object for as long as it lives. Its answers are true at the moment of the question, not at
 * the last render.
 */
export class Route<R = unknown> implements Navigator {
  readonly id: string;
  readonly options: RouteOptions;
  /** Settles the moment the route leaves the stack, however it leaves. */
  readonly result: Promise<R | undefined>;
  /** Settles when the entrance animation has ended, or when the route was closed before that. */
  readonly entered: Promise<void>;

  readonly #owner: RouteOwner;
  readonly #guards = new Set<Guard>();
  #settleResult: (result: R | undefined) => void = () => {};
  #settleEntered: () => void = () => {};
  #asking: Promise<boolean> | undefined;

  constructor(owner: RouteOwner, id: string, options: RouteOptions) {
    this.#owner = owner;
    this.id = id;
    this.options = options;
    this.result = new Promise((resolve) => {
      this.#settleResult = resolve;
    });
    this.entered = new Promise((resolve) => {
      this.#settleEntered = resolve;
    });
  }

  get kind(): RouteKind {
    return this.options.kind ?? 'page';
  }

  get name(): string | undefined {
    return this.options.name;
  }

  /** The heading that names this route carries this id. Pages get it by themselves. */
  get titleId(): string {
    return `${this.id}-title`;
  }

  /** What is read aloud after the title of a dialog or sheet carries this id: what is at stake. */
  get textId(): string {
    return `${this.id}-text`;
  }

  /**
   * Puts `element` above this page while the person is there. Once they have gone on or back, nothing opens, as if they had
   * chosen nothing; and what they choose comes to nothing if this page has closed meanwhile.
   */
  async push<Result = void>(element: ReactNode, options?: RouteOptions): Promise<Result | undefined> {
    if (!this.isCurrent()) return undefined;
    // What is opened from something that came by itself would lie hidden beneath that.
    const { byItself } = this.options;
    return this.#owner.push<Result>(this as Route, element, { byItself, ...options });
  }

  /** Goes back from this very route, if it lies on top and its guards agree. Answers whether it is gone. */
  async back(): Promise<boolean> {
    await this.#owner.back(this as Route);
    return !this.isOpen();
  }

  /**
   * Closes this very route, wherever it lies, without asking its guards. Answers whether it was still open: whoever had left
   * before needs no word of success.
   */
  close(result?: R): boolean {
    if (!this.#owner.remove(this as Route)) return false;
    this.#settleResult(result);
    this.#settleEntered();
    return true;
  }

  /** Whether the route is still on the stack; a closed one is drawn for as long as it slides out. */
  isOpen(): boolean {
    return this.#owner.isOpen(this as Route);
  }

  /** Whether the person is on this page. What the app has opened by itself doesn't lead them away. */
  isCurrent(): boolean {
    return this.#owner.isCurrent(this as Route);
  }

  /** Whether nothing lies beneath it, so that no way leads back. */
  isFirst(): boolean {
    return this.#owner.isFirst(this as Route);
  }

  /** Asks `guard` before the person goes back from here. Returns the function that takes the guard away. */
  guard(guard: Guard): () => void {
    this.#guards.add(guard);
    return () => this.#guards.delete(guard);
  }

  /** Asks the guards, the newest first; who presses back again meanwhile gets the same answer. */
  mayLeave(): Promise<boolean> {
    this.#asking ??= this.#askGuards().finally(() => {
      this.#asking = undefined;
    });
    return this.#asking;
  }

  async #askGuards(): Promise<boolean> {
    for (const guard of [...this.#guards].reverse()) {
      if (!(await guard())) return false;
    }
    return true;
  }

  /** Called by whoever draws the stack when the entrance animation is over. */
  settleEntered(): void {
    this.#settleEntered();
  }
}
