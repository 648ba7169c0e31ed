export { type AsyncCases, AsyncValue } from './async-value.ts';
export { type Binding, override, overrideWith } from './binding.ts';
export { Container } from './container.ts';
export { type Family, family } from './family.ts';
export { identityOf } from './identity.ts';
export { AsyncNotifier, Notifier } from './notifier.ts';
export {
  type AsyncProvider,
  asyncProvider,
  type NotifierProvider,
  notifier,
  type PlainProvider,
  type Provider,
  type ProviderOptions,
  port,
  provider,
  type StreamProvider,
  streamProvider,
} from './provider.ts';
export { ProviderError } from './provider-error.ts';
export { ListenerActivity, ProviderScope, useContainer, useListen, useValue } from './react.tsx';
export type { Listener, ListenerEvent, Providers, Ref, Target } from './ref.ts';
