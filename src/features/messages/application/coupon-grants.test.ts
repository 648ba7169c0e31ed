/*
 * Checks how `currentGrant` lays a noted claim over the payload of an offer, with plain objects
 * and no container.
 */
import { expect, test } from 'vitest';
import { currentGrant } from './coupon-grants.ts';

test('a grant that was just claimed doesn’t end with its offer, and the backend has the last word', () => {
  const known = new Map([['g', { status: 'CLAIMED', couponId: 'c' }]]);
  const offer = { grantId: 'g', status: 'PENDING_CLAIM', validUntil: '2027-01-02T00:00:00Z' };
  // Days counted from receipt blank the offer's `validUntil`; the same offer without them keeps
  // its date.
  expect(currentGrant({ ...offer, validDaysAfterReceipt: 30 }, known)).toMatchObject({
    status: 'CLAIMED',
    validUntil: null,
  });
  expect(currentGrant(offer, known)).toMatchObject({ status: 'CLAIMED', validUntil: offer.validUntil });
  expect(currentGrant({ ...offer, status: 'CANCELLED' }, known).status).toBe('CANCELLED');
});
