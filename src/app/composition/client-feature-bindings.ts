import { ClientFeatureSettingsApi } from '#api/client-feature-settings-api.ts';
import {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsRepositoryProvider,
} from '#features/client-features/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export function clientFeatureBindings({ endpoint, conversationEvents }: Network): readonly Binding[] {
  const api = endpoint(ClientFeatureSettingsApi);
  return [
    override(clientFeatureSettingsRepositoryProvider, { fetchSettings: () => api.get() }),
    override(clientFeatureConfigurationChangesProvider, (listener) =>
      conversationEvents.configurationChanges.listen(listener),
    ),
  ];
}
