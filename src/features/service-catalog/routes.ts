/*
 * Opens the page of all services, whose code is imported lazily.
 */
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const customerServicesPage = lazyPage(() =>
  import('./presentation/customer-services-page.tsx').then((module) => module.CustomerServicesPage),
);

/** All services. */
export const openServices = (navigator: Navigator) =>
  navigator.push(customerServicesPage(), { name: 'services' });
