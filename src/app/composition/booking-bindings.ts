import type { AppConfig } from '#core/config/app-config.ts';
import { alipaySitesProvider } from '#core/payments/alipay-navigation-policy.ts';
import { bookingSettingsRepositoryProvider } from '#features/booking/providers.ts';
import { type Binding, override } from '#runtime/providers/index.ts';
import type { Network } from './network-bindings.ts';

export const bookingBindings = ({ deferred }: Network, { alipay }: AppConfig): readonly Binding[] => [
  override(alipaySitesProvider, alipay),
  override(
    bookingSettingsRepositoryProvider,
    deferred(async () => (await import('#api/booking-settings-api.ts')).BookingSettingsApi),
  ),
];
