import type { AppConfig } from '#core/config/app-config.ts';
import type { Binding } from '#runtime/providers/index.ts';
import { createNetwork, networkBindings } from './network-bindings.ts';
import { signInBindings } from './sign-in-bindings.ts';

/** Everything that the providers of the features are bound to. Nothing is opened or sent yet. */
export function bindingsFor(config: AppConfig): readonly Binding[] {
  const network = createNetwork(config);
  return [...networkBindings(network), ...signInBindings(network)];
}
