import type { ApiClient } from '#api/client/api-client.ts';
import { customerPortalRepositoryProvider } from '#features/portal/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const portalBindings = ({ signedIn }: Network): readonly Binding[] => [
  override(
    customerPortalRepositoryProvider,
    signedIn(async () => {
      const { PortalApi } = await import('#api/portal-api.ts');
      return class extends PortalApi {
        constructor(client: ApiClient, apiBase: string) {
          super(client, apiBase, 'customer');
        }
      };
    }),
  ),
];
