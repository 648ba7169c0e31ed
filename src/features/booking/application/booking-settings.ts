import { bookingSettingsRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, type Providers } from '#runtime/providers/index.ts';

/** The platform's rules for bookings, loaded once. A failure is forgotten with the page that asked. */
export const bookingSettingsProvider = asyncProvider('bookingSettings', async (ref) => {
  const settings = await ref.watch(bookingSettingsRepositoryProvider).get();
  ref.onDispose(ref.hold());
  return settings;
});

/** The same for whoever can't go on without them: waits for a running load, and tries again after a failure. */
export function requireBookingSettings(providers: Providers) {
  const { hasError, loading } = providers.read(bookingSettingsProvider);
  return hasError && !loading
    ? providers.refresh(bookingSettingsProvider)
    : providers.outcome(bookingSettingsProvider);
}
