/** What other features and the app's root need of the account's own profile. */
export { accountProfileChanges, accountProfileProvider } from './application/account-profile.ts';
export { uploadWorkerAvatar } from './application/worker-profile-changes.ts';
export {
  workerCertificationDocumentProvider,
  workerOnboardingChangesProvider,
  workerProfileChanges,
  workerProfileProvider,
} from './application/worker-profile-controller.ts';
