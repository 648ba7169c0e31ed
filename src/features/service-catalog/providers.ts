/** What other features and the app's root need of the services. */
export { serviceCatalogProvider } from './application/service-catalog-controller.ts';
export { serviceCatalogRepositoryProvider } from './domain/service-catalog-repository.ts';
