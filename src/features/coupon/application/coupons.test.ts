import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Container, override } from '#runtime/providers/index.ts';
import {
  type CustomerCouponRepository,
  customerCouponRepositoryProvider,
} from '../domain/customer-coupon-repository.ts';
import { couponDeadlineReachedProvider } from './customer-coupons.ts';
import { couponWithdrawalProvider, sentCouponGrantsProvider } from './sent-coupon-grants.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a coupon’s time runs out by itself, even after two months', () => {
  const container = new Container();
  const deadline = new Date(Date.now() + 60 * 24 * 3_600_000);
  const reached = couponDeadlineReachedProvider(deadline);
  container.listen(reached, () => {});
  vi.advanceTimersByTime(59 * 24 * 3_600_000);
  expect(container.read(reached)).toBe(false);
  vi.advanceTimersByTime(24 * 3_600_000);
  expect(container.read(reached)).toBe(true);
});

test('a grant is withdrawn once; a failure shows how things stand, and it can be tried again', async () => {
  const cancelSentGrant = vi.fn<CustomerCouponRepository['cancelSentGrant']>();
  const listSentGrants = vi.fn<CustomerCouponRepository['listSentGrants']>().mockResolvedValue([]);
  const container = new Container([
    override(customerCouponRepositoryProvider, { cancelSentGrant, listSentGrants } as never),
  ]);
  container.listen(sentCouponGrantsProvider, () => {});
  container.listen(couponWithdrawalProvider, () => {});
  const withdrawals = container.notifier(couponWithdrawalProvider);

  cancelSentGrant.mockRejectedValueOnce(new Error('claimed'));
  await expect(withdrawals.withdraw('g1')).rejects.toThrow('claimed');
  await container.outcome(sentCouponGrantsProvider);
  expect(listSentGrants).toHaveBeenCalledTimes(2);
  const both = [withdrawals.withdraw('g1'), withdrawals.withdraw('g1')];
  expect([...withdrawals.state]).toEqual(['g1']);
  expect(await Promise.all(both)).toEqual([true, false]);
  expect(cancelSentGrant).toHaveBeenCalledTimes(2);
  expect(withdrawals.state.size).toBe(0);
  await container.outcome(sentCouponGrantsProvider);
  expect(listSentGrants).toHaveBeenCalledTimes(3);
});
