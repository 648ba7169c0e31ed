import type { SignedIn } from '#api/deferred-endpoint.ts';
import type { PortalApi, PortalAudience } from '#api/portal-api.ts';
import { port } from '#runtime/providers/index.ts';

/** What the platform tells people, and what they have to say to the platform. */
export type PortalRepository = SignedIn<PortalApi>;

export const customerPortalRepositoryProvider = port<PortalRepository>(
  'CustomerPortalRepository',
  'CustomerPortalRepository is not bound',
);
export const workerPortalRepositoryProvider = port<PortalRepository>(
  'WorkerPortalRepository',
  'WorkerPortalRepository is not bound',
);

/** Customers and technicians are told different things, also where they are the same person. */
export const portalRepositoryOf = (audience: PortalAudience) =>
  audience === 'customer' ? customerPortalRepositoryProvider : workerPortalRepositoryProvider;
