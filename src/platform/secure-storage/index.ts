import { EncryptedSecureStorage } from './encrypted-secure-storage.ts';
import type { SecureStorage } from './secure-storage.ts';

export { memorySecureStorage } from './memory-secure-storage.ts';
export type { SecureStorage } from './secure-storage.ts';

/** The app's one secure storage. Nothing is opened before the first read or write. */
export const secureStorage: SecureStorage = new EncryptedSecureStorage();
