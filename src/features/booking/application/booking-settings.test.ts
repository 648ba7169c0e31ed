/*
 * Drives the booking settings provider with fake timers and a stubbed repository, to show when the
 * rules are loaded anew and when a loaded value is kept. The loads first fail until no retry is
 * left, then succeed on the same container.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BookingSettingsModel } from '#api/booking-settings-models.ts';
import { bookingSettingsRepositoryProvider } from '#api/endpoints.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { bookingSettingsProvider, requireBookingSettings } from './booking-settings.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const settings = { minimumBookingLeadMinutes: 60 } as BookingSettingsModel;
const get = vi.fn<() => Promise<BookingSettingsModel>>();

test('after all retries have failed, the notice and the next booking page load the rules anew', async () => {
  get.mockRejectedValue(new Error('offline'));
  const container = new Container([override(bookingSettingsRepositoryProvider, { get })]);
  const leavePage = container.listen(bookingSettingsProvider, () => {});
  await vi.advanceTimersByTimeAsync(120_000);
  expect(container.read(bookingSettingsProvider)).toMatchObject({ hasError: true, retrying: false });
  const tries = get.mock.calls.length;
  await expect(requireBookingSettings(container)).rejects.toThrow('offline');
  // Exactly one more call: with an error and no load running, requireBookingSettings refreshes
  // instead of handing out the old failure.
  expect(get).toHaveBeenCalledTimes(tries + 1);

  leavePage();
  await vi.runAllTimersAsync();
  get.mockResolvedValue(settings);
  container.listen(bookingSettingsProvider, () => {})();
  expect(await requireBookingSettings(container)).toBe(settings);
  await vi.runAllTimersAsync();
  // Counted after the first success, so the second request must be met from the value that is
  // held.
  const loads = get.mock.calls.length;
  expect(await requireBookingSettings(container)).toBe(settings);
  expect(get).toHaveBeenCalledTimes(loads);
});
