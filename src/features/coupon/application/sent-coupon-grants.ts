/*
 * Loads the grants that a technician has sent, and withdraws single ones by id. A withdrawal
 * renews the list, so its new status comes from the backend.
 */
import { customerCouponRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, command } from '#runtime/providers/index.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';

/** What a technician has sent to customers, the newest first. */
export const sentCouponGrantsProvider = asyncProvider('sentCouponGrants', async (ref) => {
  refreshAfterAbsence(ref);
  const grants = await ref.watch(customerCouponRepositoryProvider).listSentGrants();
  // Sorts a copy, since `sort` would reorder the repository's array in place.
  return [...grants].sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());
});

/** Takes a coupon back that nobody has claimed yet. */
export const withdrawCouponGrant = command('withdrawCouponGrant', {
  async send(ref, grantId: string) {
    await ref.read(customerCouponRepositoryProvider).cancelSentGrant(grantId);
  },
  by: (grantId: string) => grantId,
  // Looks in a fresh list whether the withdrawal took effect; a grant that is missing there counts
  // as not withdrawn.
  async find(ref, grantId) {
    const grants = await ref.read(customerCouponRepositoryProvider).listSentGrants();
    return grants.some(({ id, status }) => id === grantId && status === 'CANCELLED');
  },
  tellsElsewhere: '优惠券可能未撤回，请返回查看',
  renew: (ref) => ref.renew(sentCouponGrantsProvider),
});
