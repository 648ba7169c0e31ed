import { Broadcast } from '../broadcast.ts';
import type { AsyncValue } from './async-value.ts';
import { Audience } from './audience.ts';
import type { AnyNotifier } from './notifier.ts';
import { Outcome, optional } from './outcome.ts';
import type { Provider } from './provider.ts';
import { ProviderError } from './provider-error.ts';
import type { Listener } from './ref.ts';
import type { Registry } from './registry.ts';
import { failureIn, isLoading, type Result, sameResult, unwrap, valueIn } from './result.ts';
import { mayRetry, Retries } from './retry.ts';
import { RunningBuild } from './running-build.ts';
import { Screens } from './screens.ts';

/** More can't be meant: a listener answers every value with a change. The next batch says so. */
const mostBuilds = 10;

// biome-ignore lint/suspicious/noExplicitAny: the registry holds values of every type side by side.
export type AnyEntry = Entry<any>;

/** The life of one provider's value: built on first use, rebuilt when it is outdated, disposed at last. */
export class Entry<S> {
  readonly provider: Provider<S>;
  readonly audience: Audience;
  readonly screens: Screens<S>;
  readonly outcome = new Outcome();
  /** The builds of other providers that watch this value. */
  readonly watchers = new Set<{ suspect(): void; forget(): void }>();
  /** The notifier of all builds until the next reset. */
  notifier?: AnyNotifier;

  readonly #registry: Registry;
  readonly #recipe: Provider<S>;
  readonly #changes: Broadcast<{
    readonly next: S;
    readonly previous: S | undefined;
    readonly count: number;
  }>;
  readonly #retries = new Retries(() => this.#doubt('outdated'));
  #result?: Result<S>;
  #build?: RunningBuild<S>;
  #freshness: 'fresh' | 'suspect' | 'outdated' = 'outdated';
  #doubts = 0;
  #changeCount = 0;
  #making = false;
  #forgotten = false;
  #released = false;
  #era: number;

  constructor(provider: Provider<S>, recipe: Provider<S>, registry: Registry) {
    this.provider = provider;
    this.#recipe = recipe;
    this.#registry = registry;
    this.#era = registry.era;
    this.#changes = new Broadcast(registry.report);
    this.screens = new Screens(() => this.refresh(), registry);
    this.audience = new Audience(
      (event) => this.#build?.notifyListenerEvent(event),
      () => this.#needChanged(),
    );
  }

  /** The value so far, without a look at whether it is outdated. */
  get state(): S | undefined {
    return valueIn(this.#result);
  }

  /** It lives as long as the app, whoever needs it. */
  get kept(): boolean {
    return this.#recipe.keep === true;
  }

  /** In which the value was made first, or after it was forgotten. A notifier serves nobody else. */
  get era(): number {
    return this.#era;
  }

  /** Whether it was there in that era, or is the same for everybody: kept, and made from nothing else. */
  isOpenTo(era: number): boolean {
    if (this.kept) this.refresh();
    if (this.#era <= era && !this.#forgotten) return true;
    return this.kept && [...this.sources].every((source) => source.isOpenTo(era));
  }

  get unneeded(): boolean {
    return !this.kept && !this.#released && this.audience.empty;
  }

  /** What the value was made from. */
  get sources(): Iterable<AnyEntry> {
    return this.#build?.sources ?? [];
  }

  /** Whether this error is what the value failed with, so that whoever watches it only passes it on. */
  failedWith(error: unknown): boolean {
    const failure = failureIn(this.#result);
    return failure !== undefined && failure.error === error;
  }

  read(): S {
    return unwrap(this.refresh());
  }

  /** Makes the value if there is none, or if something that it watched has changed. */
  refresh(): Result<S> {
    if (this.#released) throw new ProviderError(`${this.provider.name} was disposed`);
    if (this.#making) throw this.#registry.circleTo(this);
    // Listeners are notified of the new value before it is returned here, and may change what it was made from.
    for (let builds = 0; this.#freshness !== 'fresh' && builds < mostBuilds; ) {
      if (this.#freshness === 'suspect') this.#check();
      else {
        this.#make();
        builds += 1;
      }
    }
    return this.#result as Result<S>;
  }

  /** A new value from a notifier, a stream or the end of a load. */
  publish(value: S) {
    const before = this.#result;
    const next = { value };
    if (sameResult(before, next)) return;
    this.#result = next;
    // While the value is being made nobody could read it: they are notified when it is there.
    if (!this.#making) this.#notify(next, before);
  }

  readNotifier(): AnyNotifier {
    this.read();
    if (!this.notifier)
      throw new ProviderError(`${this.provider.name} is bound to a value and has no notifier`);
    return this.notifier;
  }

  /** The result of the running or the last try; the value is kept until then. */
  awaitOutcome(): Promise<unknown> {
    return optional(this.#awaitOutcome());
  }

  listen(listener: Listener<S>, now: boolean): () => void {
    const value = this.read();
    // Others may still have to be notified of what is read here already.
    const known = this.#changeCount;
    const seat = this.audience.join();
    const remove = this.#changes.listen(
      ({ next, previous, count }) => count > known && listener(next, previous),
    );
    if (now) this.#registry.attempt(() => listener(value, undefined));
    return () => {
      remove();
      seat.leave();
    };
  }

  invalidate() {
    this.#retries.startOver();
    // What failed because a source did would only fail with it again.
    for (const source of this.sources) if (failureIn(source.#result)) source.invalidate();
    this.#doubt('outdated');
  }

  /** Forgets the value. One that nobody needs is disposed. */
  reset() {
    if (this.audience.empty) return this.release();
    // At once: the next build may be long in coming, and what still runs belongs to the one before.
    this.#build?.end();
    this.forget();
    this.invalidate();
  }

  /** The value won't outlive this build. Nor will what was made from it, which is about the same person. */
  forget() {
    if (this.#forgotten) return;
    this.#forgotten = true;
    for (const watcher of this.watchers) watcher.forget();
  }

  /** Something that the value was made from may have changed. */
  suspect() {
    this.#doubt('suspect');
  }

  /** Plans another try after a failure; false if there will be none. */
  retryAfter(error: unknown): boolean {
    return mayRetry(this.#recipe.retry, error) && this.#retries.plan();
  }

  release() {
    if (this.#released) return;
    this.#released = true;
    // First of all: whoever asks for the provider from now on, a hook included, starts a new value.
    this.#registry.forget(this);
    this.#retries.startOver();
    this.audience.screenArrived();
    const build = this.#build;
    this.#build = undefined;
    build?.end();
    build?.leaveSources();
    this.outcome.abandon(this.provider.name);
  }

  async #awaitOutcome(): Promise<unknown> {
    const release = this.audience.await();
    try {
      return await this.outcome.of(this.read() as AsyncValue<unknown>);
    } finally {
      release();
    }
  }

  /** Asks the sources, which may be suspect themselves, whether anything has really changed. */
  #check() {
    const build = this.#build;
    const doubts = this.#doubts;
    const isOutdated = build?.isOutdated();
    // The sources notified their listeners, and one of those read this value: it is made already.
    if (build !== this.#build) return;
    if (isOutdated) this.#freshness = 'outdated';
    // With new doubts, a source that was asked first may have changed after that.
    else if (doubts === this.#doubts) {
      this.#freshness = 'fresh';
      this.#forgotten = false;
    }
  }

  #make() {
    // Set first: what changes while the value is being made casts a new doubt on it.
    this.#freshness = 'fresh';
    if (this.#forgotten) this.#era = this.#registry.era;
    const before = this.#result;
    const last = this.#build;
    const build = new RunningBuild(this, this.#registry, last);
    this.#build = build;
    if (this.#recipe.keep === 'untilSignOut') build.onDispose(build.hold());
    this.#retries.stopWaiting();
    last?.end();
    if (this.#forgotten) {
      this.#result = undefined;
      // Its fields may be about the same person, and what it still does for them must not reach the next one.
      this.notifier = undefined;
      this.#retries.startOver();
    }
    this.#forgotten = false;
    const next = this.#run(build);
    const changed = !sameResult(before, next);
    this.#result = changed ? next : before;
    build.returned();
    if (changed) this.#notify(next, before);
    this.#registry.notifyPending();
  }

  #run(build: RunningBuild<S>): Result<S> {
    this.#making = true;
    try {
      return { value: this.#registry.make(this, () => this.#recipe.start(build)) };
    } catch (error) {
      build.retryAfter(error);
      return { error };
    } finally {
      this.#making = false;
    }
  }

  #notify(next: Result<S>, before: Result<S> | undefined) {
    const previous = valueIn(before);
    // A load that still runs is no success yet.
    if (!failureIn(next) && !isLoading(next)) this.#retries.startOver();
    this.outcome.follow(valueIn(next), previous);
    if (this.screens.watching) this.#registry.batch.show(this);
    // Doubt spreads before anybody is notified: a listener that reads what was made from this value gets a new one.
    for (const watcher of this.watchers) watcher.suspect();
    if (!('value' in next)) return;
    this.#changeCount += 1;
    const change = { next: next.value, previous, count: this.#changeCount };
    this.#registry.announce(() => this.#changes.emit(change));
  }

  #doubt(freshness: 'suspect' | 'outdated') {
    this.#doubts += 1;
    const wasFresh = this.#freshness === 'fresh';
    if (wasFresh || freshness === 'outdated') this.#freshness = freshness;
    if (!wasFresh) return;
    if (this.audience.eager) this.#registry.batch.refresh(this);
    for (const watcher of this.watchers) watcher.suspect();
  }

  #needChanged() {
    if (this.#released) return;
    if (this.unneeded) this.#registry.batch.release(this);
    else if (this.audience.eager && this.#freshness !== 'fresh') this.#registry.batch.refresh(this);
  }
}
