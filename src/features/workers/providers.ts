/** What other features and the application's root need of technicians. */

export {
  bookableWorkerProvider,
  bookingFareEstimateProvider,
  bookingSlotsByDateProvider,
  bookingWorkersProvider,
  customerWorkerFirstAvailableProvider,
  isWorkerNotAvailable,
  nearbyWorkersProvider,
} from './application/customer-workers.ts';
