import { useEffect } from 'react';
import { authProvider } from '#features/auth/providers.ts';
import { authRecoveryPage, loginPage } from '#features/auth/routes.ts';
import { connectBackButton, NavigationView, navigatorProvider } from '#runtime/navigation/index.ts';
import { useContainer, useListen, useValue } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CorvaneToastOverlay } from '#shared/ui/toast/corvane-toast-overlay.tsx';
import { customerShell, workerShell } from './shells/routes.ts';
import { AppSplash } from './startup/app-splash.tsx';
import { AppStartupGate } from './startup/app-startup-gate.tsx';
import { firstScreenProvider } from './startup/first-screen.ts';

const firstScreens = {
  splash: <AppSplash />,
  recovery: authRecoveryPage({}),
  login: loginPage({}),
  customerShell: customerShell({}),
  workerShell: workerShell({}),
};

/** The root of the real application. */
export function CustomerApp() {
  const navigator = useContainer().notifier(navigatorProvider);
  const firstScreen = useValue(firstScreenProvider);
  useEffect(() => connectBackButton(navigator), [navigator]);
  useListen(authProvider, ({ logoutError }, previous) => {
    if (logoutError && logoutError !== previous?.logoutError) CorvaneToast.error(logoutError.message);
  });
  return (
    <AppStartupGate>
      <NavigationView root={firstScreens[firstScreen]} overlay={<CorvaneToastOverlay />} />
    </AppStartupGate>
  );
}
