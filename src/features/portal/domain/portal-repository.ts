import { customerPortalRepositoryProvider, workerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalAudience } from '#api/portal-api.ts';

/** Customers and technicians are told different things, also where they are the same person. */
export const portalRepositoryOf = (audience: PortalAudience) =>
  audience === 'customer' ? customerPortalRepositoryProvider : workerPortalRepositoryProvider;
