import { expect, test } from 'vitest';
import type { CustomerCouponModel, SentCouponGrantModel } from '#api/customer-coupons-models.ts';
import { grantStatusAt, groupWalletCoupons, walletStatusAt } from './coupon-status.ts';
import { couponSummary } from './coupon-summary.ts';
import { couponDisplayTitle, customerCouponText, legacyCouponFaceText } from './coupon-texts.ts';

const now = new Date(2025, 2, 7, 12);
const coupon = (more: Partial<CustomerCouponModel> = {}): CustomerCouponModel => ({
  id: 'c1',
  name: '新客券',
  discountType: 'FIXED_AMOUNT',
  fixedAmountCents: 2000,
  minimumServiceAmountCents: 0,
  validFrom: new Date(2025, 0, 1),
  validUntil: new Date(2025, 3, 5),
  status: 'AVAILABLE',
  source: 'ADMIN_GRANT',
  ...more,
});

test.each([
  [{}, 'available'],
  [{ validUntil: now }, 'expired'],
  [{ validFrom: new Date(2025, 2, 8) }, 'scheduled'],
  [{ source: 'WORKER_ISSUE', lockedWorkerAccountId: ' ' }, 'unavailable'],
  [{ templateStatus: 'PAUSED' }, 'unavailable'],
  [{ status: 'LOCKED', validUntil: now }, 'locked'],
  [{ status: 'EXPIRED' }, 'expired'],
])('a coupon with %o is %s', (more, status) => {
  expect(walletStatusAt(coupon(more), now)).toBe(status);
});

test('the wallet keeps usable, used and lost coupons apart', () => {
  const coupons = ['LOCKED', 'USED', 'CANCELLED', 'AVAILABLE', 'EXPIRED'].map((status) => coupon({ status }));
  const statuses = groupWalletCoupons(coupons, now).map((group) => group.map(({ status }) => status));
  expect(statuses).toEqual([['LOCKED', 'AVAILABLE'], ['USED'], ['CANCELLED', 'EXPIRED']]);
});

test('a grant that nobody claimed in time has expired', () => {
  const grant = { status: 'PENDING_CLAIM' } as SentCouponGrantModel;
  expect(grantStatusAt({ ...grant, claimExpiresAt: now }, now)).toBe('PENDING_CLAIM');
  expect(grantStatusAt({ ...grant, claimExpiresAt: new Date(now.getTime() - 1) }, now)).toBe('EXPIRED');
  expect(grantStatusAt({ ...grant, status: 'CLAIMED', claimExpiresAt: new Date(0) }, now)).toBe('CLAIMED');
});

test.each([
  ['满100减10（技师专用）', '满100减10'],
  ['平台券', ''],
  ['平台券满减', '平台券满减'],
  [undefined, ''],
])('leaves the issuer out of %s', (text, cleaned) => {
  expect(customerCouponText(text)).toBe(cleaned);
});

test.each([
  ['20', undefined],
  ['20元券', '¥20'],
  ['￥5', '¥5'],
  ['7.5折', '7.5折'],
])('the worth in the title %s is %s', (title, worth) => {
  expect(legacyCouponFaceText(title)).toBe(worth);
});

const rate = { discountType: 'PERCENTAGE', discountRateBasisPoints: 8880 };
const amount = { discountType: 'FIXED_AMOUNT', fixedAmountCents: 1990 };
test.each([
  ['8.88折券', rate, undefined],
  ['8折券', rate, '8折券'],
  ['¥19.9代金券', amount, undefined],
  ['19.9', amount, '19.9'],
  [' 优惠券 ', amount, undefined],
  ['满100可用', amount, '满100可用'],
])('a title %s beside %o reads %s', (title, worth, shown) => {
  expect(couponDisplayTitle(title, worth)).toBe(shown);
});

test('a coupon says what is to be known, and nothing twice', () => {
  expect(couponSummary(coupon({ name: '满减券', minimumServiceAmountCents: 5050 }), now, false)).toEqual({
    title: '满¥50.50可用',
    scope: undefined,
    description: '',
    rules: '',
    validity: '有效期至 2025.04.05',
  });
  const bound = coupon({
    description: '新客券',
    lockedWorkerAccountId: 'w1',
    validFrom: new Date(2025, 2, 9),
  });
  expect(couponSummary(bound, now, false)).toMatchObject({
    title: '新客券',
    scope: '仅限指定技师的服务',
    description: '',
    rules: '无门槛',
    validity: '2025.03.09 起可用，至 2025.04.05',
  });
});

test.each([
  [{ estimatedDiscountCents: 2000 }, '无门槛'],
  [{ estimatedDiscountCents: 1500 }, '无门槛 · 面值¥20 · 本次可省¥15'],
  [
    {
      discountType: 'PERCENTAGE',
      discountRateBasisPoints: 8500,
      maxDiscountCents: 3000,
      estimatedDiscountCents: 990,
    },
    '无门槛 · 8.5折 · 最高减¥30 · 本次可省¥9.90',
  ],
])('while booking, %o reads %s', (more, rules) => {
  expect(couponSummary(coupon(more), now, true).rules).toBe(rules);
});
