/** What other features and the app's root need of technicians. */

export {
  bookableWorkerProvider,
  bookingFareEstimateProvider,
  bookingSlotsByDateProvider,
  bookingWorkersProvider,
  customerWorkerFirstAvailableProvider,
  isWorkerNotAvailable,
  nearbyWorkersProvider,
} from './application/customer-workers.ts';
