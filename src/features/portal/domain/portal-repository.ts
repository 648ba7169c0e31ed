import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { PortalApi } from '#api/portal-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What people have to say to the platform. */
export type PortalRepository = SignedIn<PortalApi>;

export const customerPortalRepositoryProvider = port<PortalRepository>(
  'CustomerPortalRepository',
  'CustomerPortalRepository is not bound',
);
