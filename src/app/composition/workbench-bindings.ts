import { keepWorkerAfterSalesFresh } from '#features/after-sales/providers.ts';
import { keepWorkerMyStatisticsFresh } from '#features/my-page/providers.ts';
import { keepWorkerServiceAreaFresh } from '#features/service-area/providers.ts';
import { type Binding, fillWith } from '#runtime/providers/index.ts';
import { workerRefreshesProvider } from '#shared/application/feature-slots.ts';

/** What a technician's shell keeps up to date. */
export const workbenchBindings: readonly Binding[] = [
  fillWith(workerRefreshesProvider, keepWorkerAfterSalesFresh),
  fillWith(workerRefreshesProvider, keepWorkerServiceAreaFresh),
  fillWith(workerRefreshesProvider, keepWorkerMyStatisticsFresh),
];
