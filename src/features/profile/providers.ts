/** What other features and the application's root need of the account's own profile. */
export { accountBindingsProvider } from './application/account-bindings.ts';
export { accountProfileProvider } from './application/account-profile-controller.ts';
export {
  type WorkerProfileController,
  workerProfileBusyProvider,
  workerProfileProvider,
} from './application/worker-profile-controller.ts';
export { accountProfileRepositoryProvider } from './domain/account-profile-repository.ts';
export {
  workerCertificationDocumentProvider,
  workerOnboardingChangesProvider,
  workerProfileRepositoryProvider,
} from './domain/worker-profile-repository.ts';
