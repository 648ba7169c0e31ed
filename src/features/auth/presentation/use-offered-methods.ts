import { useState } from 'react';
import type { LoginProviderAvailability } from '#api/auth-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { authProvider } from '../application/auth-controller.ts';
import { loginMethodsProvider } from '../application/login-methods-controller.ts';
import { nativeLoginMethodsProvider, nativeLoginProvider } from '../application/native-login-controller.ts';

type Method = keyof LoginProviderAvailability;

/** Which ways to sign in the page shows: those that the phone supports, except those that the backend has disabled. */
export function useOfferedMethods() {
  const { configuration, initiallyFailed, loading } = useValue(loginMethodsProvider);
  const native = useValue(nativeLoginMethodsProvider);
  const isOffered = (method: Method) => configuration?.[method] ?? true;
  const needsNative = configuration?.wechat || configuration?.apple;
  return {
    carrier: isOffered('carrier'),
    sms: isOffered('sms'),
    wechat: (native.value?.wechat ?? false) && isOffered('wechat'),
    apple: (native.value?.apple ?? false) && isOffered('apple'),
    /** It isn't known yet which ones there are. */
    isPending: !initiallyFailed && ((!configuration && loading) || (needsNative && native.loading)),
  };
}

/** Runs ways to sign in. If it isn't known yet which ones the backend offers, that is loaded first. */
export function useMethodRunner() {
  const providers = useProviders();
  const route = useRoute();
  const [isAsking, setAsking] = useState(false);
  // The page stays for a moment after a sign-in.
  const isSigningIn = useValue(authProvider, ({ isBusy, session }) => isBusy || session !== undefined);
  const native = useValue(nativeLoginProvider);

  const run = async (method: Method, action: () => Promise<void>) => {
    if (!providers.read(loginMethodsProvider).configuration) {
      setAsking(true);
      await providers.notifier(loginMethodsProvider).load();
      setAsking(false);
    }
    const isOffered = providers.read(loginMethodsProvider).configuration?.[method];
    // They may sign in at once, by another app or a screen of the carrier's.
    if (isOffered && route.isCurrent() && !providers.read(authProvider).session) await action();
  };

  return { run, isBusy: isAsking || isSigningIn || native !== undefined };
}
