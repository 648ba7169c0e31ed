/** Reports this installation to the backend for the account that uses it. */
export { accountDeviceLifecycleProvider } from './domain/account-device-lifecycle.ts';
