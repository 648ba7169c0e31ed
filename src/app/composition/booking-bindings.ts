import type { AppConfig } from '#core/config/app-config.ts';
import { alipaySitesProvider } from '#core/payments/alipay-navigation-policy.ts';
import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { UnconfirmedBookings, unconfirmedBookingsProvider } from '#features/booking/providers.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type Binding, fill, override } from '#runtime/providers/index.ts';

export function bookingBindings({ alipay }: AppConfig): readonly Binding[] {
  const unconfirmedBookings = new UnconfirmedBookings(secureStorage);
  return [
    override(alipaySitesProvider, alipay),
    override(unconfirmedBookingsProvider, unconfirmedBookings),
    fill(signOutStepsProvider, { clearAccount: (accountId) => unconfirmedBookings.clear(accountId) }),
  ];
}
