import {
  clientFeatureConfigurationChangesProvider,
  clientFeatureSettingsRepositoryProvider,
} from '#features/client-features/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export function clientFeatureBindings({ deferred, conversationEvents }: Network): readonly Binding[] {
  const api = deferred(
    async () => (await import('#api/client-feature-settings-api.ts')).ClientFeatureSettingsApi,
  );
  return [
    override(clientFeatureSettingsRepositoryProvider, { fetchSettings: () => api.get() }),
    override(clientFeatureConfigurationChangesProvider, (listener) =>
      conversationEvents.configurationChanges.listen(listener),
    ),
  ];
}
