import { bookingSettingsRepositoryProvider } from '#features/booking/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const bookingBindings = ({ deferred }: Network): readonly Binding[] => [
  override(
    bookingSettingsRepositoryProvider,
    deferred(async () => (await import('#api/booking-settings-api.ts')).BookingSettingsApi),
  ),
];
