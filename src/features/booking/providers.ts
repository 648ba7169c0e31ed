/** What other features and the application's root need of bookings. */
export { bookingSettingsRepositoryProvider } from './application/booking-settings.ts';
