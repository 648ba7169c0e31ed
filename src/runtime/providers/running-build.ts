import { Broadcast } from '../broadcast.ts';
import { Access } from './access.ts';
import { AsyncValue } from './async-value.ts';
import type { Seat } from './audience.ts';
import type { AnyEntry, Entry } from './entry.ts';
import type { AnyNotifier } from './notifier.ts';
import { optional } from './outcome.ts';
import type { Build, Provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Listener, ListenerEvent } from './ref.ts';
import type { Registry } from './registry.ts';
import { sameResult, unwrap } from './result.ts';

/** One making of a value: what it watched, and what to do when it is over. Recipes and notifiers get it as `ref`. */
export class RunningBuild<S> extends Access implements Build<S> {
  readonly #entry: Entry<S>;
  readonly #sources = new Map<AnyEntry, Seat>();
  readonly #changes: (() => boolean)[] = [];
  readonly #hooks = new Set<() => void>();
  readonly #listenerEvents: Broadcast<ListenerEvent>;
  /** It keeps what it watched until this build knows what it needs, or a source would be disposed and loaded again. */
  #predecessor?: RunningBuild<S>;
  #over = false;
  #finished = false;
  #goesOn = false;

  constructor(entry: Entry<S>, registry: Registry, predecessor?: RunningBuild<S>) {
    super(registry, entry.kept ? undefined : entry.era);
    this.#entry = entry;
    this.#listenerEvents = new Broadcast(registry.report);
    this.#predecessor = predecessor;
  }

  get alive() {
    return !this.#over;
  }

  get paused() {
    return this.#entry.audience.paused;
  }

  get state() {
    return this.#entry.state;
  }

  get hasValue() {
    const { state } = this;
    return state instanceof AsyncValue ? state.hasValue : state !== undefined;
  }

  /** What it watches. */
  get sources(): Iterable<AnyEntry> {
    return this.#sources.keys();
  }

  watch<T>(provider: Provider<T>): T;
  watch<T, R>(provider: Provider<T>, select: (state: T) => R): R;
  watch<T>(provider: Provider<T>, select: (state: T) => unknown = (state) => state): unknown {
    const source = this.#depend(provider);
    const seen = source.refresh();
    // Equals nothing that can be picked: if `select` fails, every change counts.
    let picked: unknown = seen;
    this.#changes.push(() => {
      const now = source.refresh();
      if (sameResult(seen, now)) return false;
      return 'error' in now || 'error' in seen || !Object.is(select(now.value), picked);
    });
    picked = select(unwrap(seen));
    return picked;
  }

  need<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    return optional(this.#need(provider));
  }

  override listen<T>(provider: Provider<T>, listener: Listener<T>, now?: boolean): () => void {
    if (!this.alive) return () => {};
    const leave = super.listen(provider, listener, now);
    const stop = () => {
      this.#hooks.delete(stop);
      leave();
    };
    this.#hooks.add(stop);
    return stop;
  }

  onDispose(hook: () => void) {
    if (this.alive) this.#hooks.add(hook);
    // Opened after an await, when another build had taken over.
    else this.registry.attempt(hook);
  }

  invalidateSelf() {
    if (this.alive) this.#entry.invalidate();
  }

  hold() {
    return this.#entry.audience.hold();
  }

  onListeners(listener: (event: ListenerEvent) => void) {
    this.#listenerEvents.listen(listener);
  }

  publish(state: S) {
    if (this.alive) this.#entry.publish(state);
  }

  retryAfter(error: unknown) {
    // Whoever watches a failed provider is rebuilt when that one succeeds.
    const passedOn = [...this.#sources.keys()].some((source) => source.failedWith(error));
    return this.alive && !passedOn && this.#entry.retryAfter(error);
  }

  finishWith(state: Promise<S>) {
    this.#goesOn = true;
    void state.then((last) => {
      this.publish(last);
      this.#finish();
    });
  }

  notifierFrom<N extends AnyNotifier>(create: () => N): N {
    this.#entry.notifier ??= create();
    return this.#entry.notifier as N;
  }

  /** The recipe has returned; unless it still awaits something, it has watched all that it needs. */
  returned() {
    if (!this.#goesOn) this.#finish();
  }

  /** Whether something that was watched has really changed. */
  isOutdated(): boolean {
    try {
      return this.#changes.some((hasChanged) => hasChanged());
    } catch {
      // A `select` can't read the new value. The next build meets the same error, and keeps it for whoever asks.
      return true;
    }
  }

  suspect() {
    if (this.alive) this.#entry.suspect();
  }

  forget() {
    if (this.alive) this.#entry.forget();
  }

  notifyListenerEvent(event: ListenerEvent) {
    if (this.alive) this.#listenerEvents.emit(event);
  }

  /** Another build takes over, or the value is forgotten or disposed. */
  end() {
    this.#over = true;
    for (const hook of [...this.#hooks].reverse()) this.registry.attempt(hook);
    this.#hooks.clear();
  }

  leaveSources() {
    this.#leavePredecessor();
    for (const [source, seat] of this.#sources) {
      source.watchers.delete(this);
      seat.leave();
    }
    this.#sources.clear();
  }

  async #need<T>(provider: Provider<AsyncValue<T>>): Promise<T> {
    const source = this.#depend(provider);
    const state = source.read();
    const { attempt } = source.outcome;
    this.#changes.push(() => {
      source.refresh();
      return source.outcome.attempt !== attempt;
    });
    return source.outcome.of(state);
  }

  #depend<T>(provider: Provider<T>): Entry<T> {
    const source = this.entryOf(provider);
    // An overtaken build may look, but what it looks at isn't kept for it.
    if (!this.alive) return source;
    const { name } = this.#entry.provider;
    if (this.#finished) throw new ProviderError(`${name}: only a build can watch; read or listen afterwards`);
    if (this.#sources.has(source)) return source;
    this.registry.refuseCircle(this.#entry, source);
    source.refresh();
    source.watchers.add(this);
    this.#sources.set(source, source.audience.join());
    return source;
  }

  #finish() {
    this.#finished = true;
    if (!this.alive) return;
    this.#leavePredecessor();
    this.registry.completed(this.#entry);
  }

  #leavePredecessor() {
    this.#predecessor?.leaveSources();
    this.#predecessor = undefined;
  }
}
