/** What the app's root needs of the home. */
export { homeDataSettledProvider } from './application/home-data-settled.ts';
export { homeBannerRepositoryProvider } from './domain/home-banner-repository.ts';
