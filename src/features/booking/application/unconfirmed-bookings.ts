import type { SecureStorage } from '#platform/secure-storage/index.ts';
import { port } from '#runtime/providers/index.ts';

/** Longer ago, the time of the visit is over. */
const mostBookings = 10;

const keyOf = (accountId: string) => `booking.unconfirmed.${accountId}`;

/**
 * The request ids of bookings that an account has sent, each until the backend has said what came of it. They outlast
 * an app that is killed: the same booking sent again carries the same id, and so it can't become a second order.
 */
export class UnconfirmedBookings {
  readonly #storage: SecureStorage;

  constructor(storage: SecureStorage) {
    this.#storage = storage;
  }

  async requestIdOf(accountId: string, booking: string): Promise<string | undefined> {
    return (await this.#read(accountId)).get(booking);
  }

  /** Resolves when a later start would know of it. */
  async add(accountId: string, booking: string, requestId: string): Promise<void> {
    const requestIds = await this.#read(accountId);
    await this.#write(accountId, requestIds.set(booking, requestId));
  }

  async remove(accountId: string, booking: string): Promise<void> {
    const requestIds = await this.#read(accountId);
    if (requestIds.delete(booking)) await this.#write(accountId, requestIds);
  }

  clear(accountId: string): Promise<void> {
    return this.#storage.delete(keyOf(accountId));
  }

  async #read(accountId: string): Promise<Map<string, string>> {
    try {
      return new Map(JSON.parse((await this.#storage.read(keyOf(accountId))) ?? '[]'));
    } catch (error) {
      console.warn('Bookings that were sent before are not known', error);
      return new Map();
    }
  }

  /** A full disk keeps nobody from booking. */
  async #write(accountId: string, requestIds: ReadonlyMap<string, string>) {
    const latest = JSON.stringify([...requestIds].slice(-mostBookings));
    await this.#storage.write(keyOf(accountId), latest).catch(console.warn);
  }
}

export const unconfirmedBookingsProvider = port<UnconfirmedBookings>('UnconfirmedBookings');
