/** What other features and the application's root need to report something to the platform. */
export { customerPortalRepositoryProvider } from './domain/portal-repository.ts';
