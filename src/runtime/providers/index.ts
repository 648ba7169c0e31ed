/**
 * Providers: recipes for values that live as long as somebody needs them.
 *
 * `provider.ts` declares recipes. A `Container` keeps one `Entry` for each provider in use, and a `RunningBuild`, known
 * as `ref`, for each time that a value is made. A change makes everything above it suspect at once; the next `Batch`
 * rebuilds what somebody listens to, notifies all screens together, and disposes what nobody needs. Each place on a
 * screen is a `View`.
 */

export { AsyncValue } from './async-value.ts';
export {
  type Binding,
  fill,
  fillWith,
  override,
  overrideWith,
  type Slot,
  slot,
} from './binding.ts';
export { type AnyCommand, command } from './command.ts';
export {
  DroppedRun,
  type Effect,
  effectOf,
  LaneTaken,
  OvertakenRun,
  UnclearOutcome,
  wordsElsewhere,
} from './command-outcome.ts';
export { Container } from './container.ts';
export { family } from './family.ts';
export { identityOf, valueKey } from './identity.ts';
export {
  backendClockProvider,
  clearJournal,
  type JournalStore,
  journalProvider,
  journalStoreProvider,
} from './journal.ts';
export { lane, type UnderWay } from './lane.ts';
export { AsyncNotifier, Notifier } from './notifier.ts';
export {
  type AsyncProvider,
  asyncProvider,
  type Followable,
  followed,
  type NotifierProvider,
  notifier,
  type PlainProvider,
  type Provider,
  type ProviderOptions,
  port,
  provider,
} from './provider.ts';
export { ProviderError } from './provider-error.ts';
export {
  ListenerActivity,
  ProviderScope,
  useKept,
  useListen,
  usePending,
  useProviders,
  useValue,
} from './react.tsx';
export type { Listener, ListenerEvent, Providers, Ref } from './ref.ts';
