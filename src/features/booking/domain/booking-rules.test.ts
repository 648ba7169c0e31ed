/*
 * Checks the pure rules for choosing a time, wording the cancellation terms and extending a
 * remark. Functions that compare with the clock get `now` as an argument, so the expected times
 * are fixed.
 */
import { expect, test } from 'vitest';
import type { CustomerUnreachablePolicyModel } from '#api/booking-settings-models.ts';
import { availableBookingTimeOptions, initialBookingDate } from './booking-time-rules.ts';
import { cancellationRules } from './cancellation-rules.ts';
import { isRemarkTooLong, withPhrase } from './order-remark.ts';

// At 20:10 with a lead of 60 minutes the limit is 21:10, so 21:30 is the first half hour left. The
// next day keeps all 48, as even its 00:00 lies after that limit.
test('without a technician every half hour can be chosen that isn’t too close', () => {
  const now = new Date('2027-01-31T20:10');
  const timesOf = (date: string) => availableBookingTimeOptions(date, 60, undefined, now);
  expect(timesOf('2027-01-31')).toEqual(['21:30', '22:00', '22:30', '23:00', '23:30']);
  expect(timesOf('2027-02-01')).toHaveLength(48);
  expect(timesOf('2027-01-30')).toEqual([]);
});

test('the picker opens on the first day on which the technician has time', () => {
  const slots = new Map([
    ['2027-01-31', []],
    ['2027-02-02', ['09:00']],
  ]);
  expect(initialBookingDate('2027-01-31', slots)).toBe('2027-02-02');
  expect(initialBookingDate('2027-02-02', slots)).toBe('2027-02-02');
  expect(initialBookingDate('2027-01-31', new Map())).toBe('2027-01-31');
  // Slots are given but lack this day, so the result is empty rather than the half hours, and the
  // time passed in plays no part.
  expect(availableBookingTimeOptions('2027-02-01', 60, slots, new Date())).toEqual([]);
});

const policy: CustomerUnreachablePolicyModel = {
  customerUnreachableWaitMinutes: 30,
  customerUnreachableEmptyOrderFeeCents: 4990,
  arrivalPersonalCancellationServiceDeductionRateBasisPoints: 1250,
  taxiCancellationThresholdMinutes: 10,
  taxiCancellationEarlyFeeCents: 2000,
  taxiCancellationLateFeeCents: 5000,
  transitCancellationThresholdMinutes: 0,
  transitCancellationEarlyFeeCents: 0,
  transitCancellationLateFeeCents: 1500,
};

test('the cancellation rules name the platform’s fees', () => {
  // Picked by position: the hole skips the third rule, so reordering the rules breaks this test.
  const [taxi, arrived, , unreachable, transit] = cancellationRules(policy).map(([, text]) => text);
  expect(taxi).toMatch(
    /技师出发后 10 分钟内取消收取 ¥20 空单费；出发满 10 分钟后取消收取 ¥50 空单误时费，出行费不退。$/,
  );
  expect(arrived).toMatch(/退还项目服务费用的 87.50%，其余 12.50% 作为违约金扣除。$/);
  expect(unreachable).toContain('最高 ¥49.90 空单费用');
  expect(transit).toMatch(/技师出发后取消收取 ¥15 空单费，出行费不退。$/);
  // With a threshold of 0 and no late fee, the text names no amount at all.
  const [, , , , free] = cancellationRules({ ...policy, transitCancellationLateFeeCents: 0 });
  expect(free?.[1]).toMatch(/技师出发后取消不另收空单费，但出行费不退。$/);
});

// A phrase counts as present only as a whole piece between separators. In the last row it merely
// ends a longer piece, so it is added.
test.each([
  ['', '请勿按门铃'],
  [' 家中有宠物 ', '家中有宠物；请勿按门铃'],
  ['家中有宠物；请勿按门铃', '家中有宠物；请勿按门铃'],
  ['晚上请勿按门铃', '晚上请勿按门铃；请勿按门铃'],
])('"%s" and a phrase make "%s"', (remark, longer) => {
  expect(withPhrase(remark, '请勿按门铃')).toBe(longer);
});

// Each cat takes two UTF-16 units, so 200 of them have a `length` of 400 and still fit.
test('a remark is measured in characters as people count them', () => {
  expect([isRemarkTooLong('🐈'.repeat(200)), isRemarkTooLong('🐈'.repeat(201))]).toEqual([false, true]);
});
