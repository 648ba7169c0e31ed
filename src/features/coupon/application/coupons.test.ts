/*
 * Checks with fake timers that a deadline provider turns true unasked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Container } from '#runtime/providers/index.ts';
import { couponDeadlineReachedProvider } from './customer-coupons.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a coupon’s time runs out by itself, even after two months', () => {
  const container = new Container();
  // 60 days are 5,184,000,000 ms, more than the 2,147,483,647 ms that a single `setTimeout` can
  // wait.
  const deadline = new Date(Date.now() + 60 * 24 * 3_600_000);
  const reached = couponDeadlineReachedProvider(deadline);
  container.listen(reached, () => {});
  vi.advanceTimersByTime(59 * 24 * 3_600_000);
  expect(container.read(reached)).toBe(false);
  // Reaches day 60 exactly; nothing remaining counts as over.
  vi.advanceTimersByTime(24 * 3_600_000);
  expect(container.read(reached)).toBe(true);
});
