import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const locationPage = lazyPage(() =>
  import('./presentation/customer-home-location-page.tsx').then((module) => module.CustomerHomeLocationPage),
);

/** Where technicians are looked for: here, at a saved address or elsewhere. The choice reaches everybody by itself. */
export const openHomeLocation = (navigator: Navigator) =>
  navigator.push(locationPage(), { name: 'homeLocation' });
