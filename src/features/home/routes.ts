import { lazyPage } from '#runtime/navigation/index.ts';

/** The customer's first tab. */
export const customerHomePage = lazyPage(() =>
  import('./presentation/customer-home-page.tsx').then((module) => module.CustomerHomePage),
);
