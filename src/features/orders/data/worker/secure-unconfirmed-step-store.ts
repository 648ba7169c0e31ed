/*
 * Keeps the unconfirmed steps of each account as one string in secure storage, joined by line
 * breaks, under a key that ends in the account id.
 */
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import type { UnconfirmedStepStore } from '../../domain/unconfirmed-steps.ts';

const keyOf = (accountId: string) => `orders.unconfirmedSteps.${accountId}`;

export class SecureUnconfirmedStepStore implements UnconfirmedStepStore {
  private readonly storage: SecureStorage;

  constructor(storage: SecureStorage) {
    this.storage = storage;
  }

  async read(accountId: string) {
    return (await this.storage.read(keyOf(accountId)))?.split('\n') ?? [];
  }

  async write(accountId: string, steps: readonly string[]) {
    // An empty list deletes the entry, because splitting an empty string would give one empty step
    // instead of none.
    if (steps.length === 0) await this.clear(accountId);
    else await this.storage.write(keyOf(accountId), steps.join('\n'));
  }

  clear(accountId: string) {
    return this.storage.delete(keyOf(accountId));
  }
}
