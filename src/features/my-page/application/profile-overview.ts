import { customerOrderSummaryProvider } from '#features/orders/providers.ts';
import { accountProfileProvider, workerProfileProvider } from '#features/profile/providers.ts';
import type { Providers } from '#runtime/providers/index.ts';
import { workerMyStatisticsProvider } from './worker-my-statistics.ts';

/** Loads everything under a customer's 我的 again. What fails is for the page to show. */
export const refreshCustomerOverview = (providers: Providers) =>
  Promise.allSettled([
    providers.refresh(accountProfileProvider),
    providers.refresh(workerProfileProvider),
    providers.refresh(customerOrderSummaryProvider),
  ]);

/** The same for a technician. */
export function refreshWorkerOverview(providers: Providers) {
  providers.invalidate(workerMyStatisticsProvider);
  return providers.refresh(workerProfileProvider);
}
