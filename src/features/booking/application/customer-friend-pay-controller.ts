import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerFriendPayInvite } from '#api/customer-orders-models.ts';
import type { CustomerOrderRepository } from '#features/orders/providers.ts';
import { StateHolder } from '#runtime/state-holder.ts';

interface FriendPayState {
  /** The last one that was read. */
  readonly invite?: CustomerFriendPayInvite;
  /** A read that the customer waits for is running. */
  readonly isLoading: boolean;
  /** Why the last such read failed. */
  readonly error?: unknown;
  /** How many quiet reads have failed in a row. */
  readonly failures: number;
}

const mostRetries = 4;
const confirmationPauseMs = 10_000;

/** Whether a friend can pay now. */
export const isFriendPayPending = ({ status, expiresAt }: CustomerFriendPayInvite, now: Date) =>
  status === 'PENDING' && expiresAt > now;

/** Follows the invitation by which a friend pays an order. What is paid, cancelled or expired stays so. */
export class CustomerFriendPayController extends StateHolder<FriendPayState> {
  readonly #readInvite: () => Promise<CustomerFriendPayInvite>;
  readonly #isActive: () => boolean;
  #quietRead?: Promise<unknown>;
  /** Something happened while a read was running, which may not know of it. */
  #mustReadAgain = false;
  #expiryWasRead = false;
  #retryTimer?: ReturnType<typeof setTimeout>;
  #isDisposed = false;

  /** While it isn't active, nobody sees the page: coming back reads anyway. */
  constructor(
    orders: Pick<CustomerOrderRepository, 'friendPayInvite'>,
    orderId: string,
    isActive: () => boolean,
  ) {
    super({ isLoading: false, failures: 0 });
    this.#readInvite = () => orders.friendPayInvite(orderId);
    this.#isActive = isActive;
  }

  get canRefresh() {
    const status = this.state.invite?.status;
    return status === undefined || status === 'PENDING' || status === 'CONFIRMING';
  }

  /** A read that the customer waits for. Returns nothing when it failed, or when one runs already. */
  async load(): Promise<CustomerFriendPayInvite | undefined> {
    if (this.state.isLoading) return undefined;
    this.update({ isLoading: true });
    await this.#quietRead;
    const invite = this.#isDisposed ? undefined : await this.#read((error) => this.update({ error }));
    this.update({ isLoading: false });
    if (this.#mustReadAgain) this.refreshInBackground();
    return invite;
  }

  /** A read whose failure isn't shown, but tried again after 2, 4, 8 and 16 s. */
  refreshInBackground(): void {
    if (this.#isDisposed || !this.canRefresh) return;
    this.#mustReadAgain = this.state.isLoading || this.#quietRead !== undefined;
    if (this.#mustReadAgain) return;
    this.#quietRead = this.#read(() => {
      const { failures } = this.state;
      if (failures >= mostRetries) return;
      this.#retryIn(2000 * 2 ** failures);
      this.update({ failures: failures + 1 });
    }).then(() => {
      this.#quietRead = undefined;
      if (this.#mustReadAgain && !this.state.isLoading) this.refreshInBackground();
    });
  }

  /** Call it with each new second: reads once when the time to pay is over. */
  tick(now: Date): void {
    const { invite } = this.state;
    if (invite?.status !== 'PENDING' || isFriendPayPending(invite, now) || this.#expiryWasRead) return;
    this.#expiryWasRead = true;
    this.refreshInBackground();
  }

  dispose(): void {
    this.#isDisposed = true;
    clearTimeout(this.#retryTimer);
  }

  async #read(fail: (error: unknown) => void): Promise<CustomerFriendPayInvite | undefined> {
    try {
      const invite = await this.#readInvite();
      if (this.#isDisposed) return undefined;
      clearTimeout(this.#retryTimer);
      if (isFriendPayPending(invite, ServerClock.instance.now())) this.#expiryWasRead = false;
      this.update({ invite, error: undefined, failures: 0 });
      if (invite.status === 'CONFIRMING') this.#retryIn(confirmationPauseMs);
      return invite;
    } catch (error) {
      if (!this.#isDisposed) fail(error);
      return undefined;
    }
  }

  #retryIn(delayMs: number) {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(() => {
      if (this.#isActive()) this.refreshInBackground();
    }, delayMs);
  }
}
