/*
 * Refreshes the four providers behind the workbench at the same time and resolves when the last of
 * them has settled.
 */
import { workerOrdersProvider, workerWorkbenchSummaryProvider } from '#features/orders/providers.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { workerServiceAreaProvider } from '#features/service-area/providers.ts';
import type { Providers } from '#runtime/providers/index.ts';

/** Loads everything on the workbench again, which shows its failures. */
export async function refreshWorkbench(providers: Providers): Promise<void> {
  // With `Promise.all` the first failure would reject and end the wait while others still load;
  // `allSettled` never rejects.
  await Promise.allSettled([
    providers.refresh(workerServiceAreaProvider),
    providers.refresh(workerProfileProvider),
    providers.refresh(workerOrdersProvider),
    providers.refresh(workerWorkbenchSummaryProvider),
  ]);
}
