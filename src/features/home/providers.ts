/** What the application's root needs of the home. */
export { homeBannersProvider } from './application/home-banners-controller.ts';
export { homeBannerRepositoryProvider } from './domain/home-banner-repository.ts';
