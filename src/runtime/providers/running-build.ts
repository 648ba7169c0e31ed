import { Access } from './access.ts';
import type { AsyncValue } from './async-value.ts';
import type { Seat } from './audience.ts';
import type { AnyElement, Element } from './element.ts';
import type { AnyNotifier } from './notifier.ts';
import type { Build, Provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Listener, ListenerEvent } from './ref.ts';
import type { Registry } from './registry.ts';
import { unwrap } from './result.ts';

/** One making of a value: what it watched, and what to do when it is over. Recipes and notifiers get it as `ref`. */
export class RunningBuild<S> extends Access implements Build<S> {
  readonly #element: Element<S>;
  readonly #sources = new Map<AnyElement, Seat>();
  readonly #changes: (() => boolean)[] = [];
  readonly #hooks: (() => void)[] = [];
  readonly #listenerHooks: ((event: ListenerEvent) => void)[] = [];
  /** It keeps what it watched until this build knows what it needs, or a source would be let go and loaded again. */
  #predecessor?: RunningBuild<S>;
  #finished = false;
  #goesOn = false;

  constructor(element: Element<S>, registry: Registry, predecessor?: RunningBuild<S>) {
    super(registry);
    this.#element = element;
    this.#predecessor = predecessor;
  }

  get alive() {
    return this.#element.isBuiltBy(this);
  }

  get paused() {
    return this.#element.audience.paused;
  }

  get state() {
    return this.#element.state;
  }

  /** What it watches. */
  get sources(): Iterable<AnyElement> {
    return this.#sources.keys();
  }

  watch<T>(provider: Provider<T>): T;
  watch<T, R>(provider: Provider<T>, select: (state: T) => R): R;
  watch<T>(provider: Provider<T>, select: (state: T) => unknown = (state) => state): unknown {
    if (!this.alive) return select(this.read(provider));
    const source = this.#depend(provider);
    const seen = source.refresh();
    let picked: unknown;
    this.#changes.push(() => {
      const now = source.refresh();
      if (now === seen) return false;
      return 'error' in now || 'error' in seen || !Object.is(select(now.value), picked);
    });
    picked = select(unwrap(seen));
    return picked;
  }

  async need<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    if (!this.alive) return this.outcome(provider);
    const source = this.#depend(provider);
    const state = source.read();
    const { attempt } = source.outcome;
    this.#changes.push(() => {
      source.refresh();
      return source.outcome.attempt !== attempt;
    });
    return source.outcome.of(state);
  }

  override listen<T>(provider: Provider<T>, listener: Listener<T>, now?: boolean): () => void {
    if (!this.alive) return () => {};
    const stop = super.listen(provider, listener, now);
    this.#keep(this.registry.of(provider));
    this.#hooks.push(stop);
    return stop;
  }

  onDispose(hook: () => void) {
    if (this.alive) this.#hooks.push(hook);
    // Opened after an await, when another build had taken over.
    else this.#run(hook);
  }

  invalidateSelf() {
    if (this.alive) this.#element.invalidate();
  }

  hold() {
    return this.#element.audience.hold();
  }

  onListeners(listener: (event: ListenerEvent) => void) {
    this.#listenerHooks.push(listener);
  }

  publish(state: S) {
    if (this.alive) this.#element.publish(state);
  }

  retryAfter(error: unknown) {
    // Whoever watches a failed provider is built anew when that one succeeds.
    const passedOn = [...this.#sources.keys()].some((source) => source.failedWith(error));
    return this.alive && !passedOn && this.#element.retryAfter(error);
  }

  finishWith(state: Promise<S>) {
    this.#goesOn = true;
    void state.then((last) => {
      this.publish(last);
      this.#finish();
    });
  }

  notifierFrom<N extends AnyNotifier>(create: () => N): N {
    this.#element.notifier ??= create();
    return this.#element.notifier as N;
  }

  /** The recipe has returned; unless it still awaits something, it has watched all that it needs. */
  returned() {
    if (!this.#goesOn) this.#finish();
  }

  /** Whether something that was watched has really changed. */
  isOutdated(): boolean {
    return this.#changes.some((hasChanged) => hasChanged());
  }

  suspect() {
    if (this.alive) this.#element.suspect();
  }

  tellListenerEvent(event: ListenerEvent) {
    for (const hook of this.#listenerHooks) this.#run(() => hook(event));
  }

  /** Another build takes over, or the value is let go. */
  end() {
    for (const hook of this.#hooks.splice(0).reverse()) this.#run(hook);
  }

  leaveSources() {
    this.#leavePredecessor();
    for (const [source, seat] of this.#sources) {
      source.watchers.delete(this);
      seat.leave();
    }
    this.#sources.clear();
  }

  #depend<T>(provider: Provider<T>): Element<T> {
    const { name } = this.#element.provider;
    if (this.#finished) throw new ProviderError(`${name}: only a build can watch; read or listen afterwards`);
    const source = this.registry.of(provider);
    this.registry.refuseCircle(this.#element, source);
    source.refresh();
    source.watchers.add(this);
    this.#keep(source);
    return source;
  }

  #keep(source: AnyElement) {
    if (!this.#sources.has(source)) this.#sources.set(source, source.audience.join());
  }

  #run(hook: () => void) {
    try {
      hook();
    } catch (error) {
      this.registry.report(error);
    }
  }

  #finish() {
    this.#finished = true;
    if (this.alive) this.#leavePredecessor();
  }

  #leavePredecessor() {
    this.#predecessor?.leaveSources();
    this.#predecessor = undefined;
  }
}
