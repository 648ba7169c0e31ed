import { serviceCatalogProvider } from '#features/service-catalog/providers.ts';
import { type AsyncValue, provider } from '#runtime/providers/index.ts';
import { homeBannersProvider } from './home-banners-controller.ts';

/** The customer's first screen has its data, or has failed to get it: the splash waits for it a while. */
export const homeDataSettledProvider = provider('homeDataSettled', (ref) => {
  // Both are watched from the start, so that they load side by side.
  const settled = [ref.watch(serviceCatalogProvider, isSettled), ref.watch(homeBannersProvider, isSettled)];
  return settled.every(Boolean);
});

const isSettled = ({ hasValue, hasError }: AsyncValue<unknown>) => hasValue || hasError;
