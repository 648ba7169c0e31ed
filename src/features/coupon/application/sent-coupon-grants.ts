import { BusySet } from '#runtime/async/busy-set.ts';
import { asyncProvider, Notifier, notifier } from '#runtime/providers/index.ts';
import { customerCouponRepositoryProvider } from '../domain/customer-coupon-repository.ts';

/** What a technician has sent to customers, the newest first. */
export const sentCouponGrantsProvider = asyncProvider('sentCouponGrants', async (ref) => {
  const grants = await ref.watch(customerCouponRepositoryProvider).listSentGrants();
  return [...grants].sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
});

/** The ids of the grants that are being withdrawn. */
export class CouponWithdrawalController extends Notifier<ReadonlySet<string>> {
  readonly #withdrawals = new BusySet<string>((ids) => {
    this.state = ids;
  });

  override build() {
    return this.#withdrawals.keys;
  }

  /** False if that grant is being withdrawn already, or if nobody looks any more. A failure is thrown. */
  async withdraw(grantId: string): Promise<boolean> {
    const { ref } = this;
    const isWithdrawn = await this.#withdrawals.run(grantId, async () => {
      try {
        await ref.read(customerCouponRepositoryProvider).cancelSentGrant(grantId);
      } finally {
        // A refusal says that the list is outdated, and a lost answer may have been a yes.
        if (ref.alive) ref.invalidate(sentCouponGrantsProvider);
      }
      return ref.alive;
    });
    return isWithdrawn ?? false;
  }
}

export const couponWithdrawalProvider = notifier('couponWithdrawal', () => new CouponWithdrawalController());
