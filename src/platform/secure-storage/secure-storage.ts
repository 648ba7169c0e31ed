/** Small secrets and preferences that outlive the process. */
export interface SecureStorage {
  read(key: string): Promise<string | undefined>;
  /** Resolves when the value would survive a power cut. */
  write(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
}
