/** What other features and the application's root need to tell the platform something. */
export { customerPortalRepositoryProvider } from './domain/portal-repository.ts';
