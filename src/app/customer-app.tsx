import { useEffect } from 'react';
import { authProvider } from '#features/auth/providers.ts';
import { authRecoveryPage, loginPage } from '#features/auth/routes.ts';
import {
  connectBackButton,
  NavigationView,
  navigatorProvider,
  RouteFallbacksContext,
} from '#runtime/navigation/index.ts';
import { useContainer, useListen, useValue } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CorvaneToastOverlay } from '#shared/ui/toast/corvane-toast-overlay.tsx';
import { customerAppLifecycleProvider } from './lifecycle/customer-app-lifecycle.ts';
import { pageFallbacks } from './page-fallbacks.tsx';
import { CustomerShell } from './shells/customer-shell.tsx';
import { WorkerShell } from './shells/worker-shell.tsx';
import { AppSplash } from './startup/app-splash.tsx';
import { AppStartupGate } from './startup/app-startup-gate.tsx';
import { firstScreenProvider } from './startup/first-screen.ts';

const firstScreens = {
  splash: <AppSplash />,
  recovery: authRecoveryPage(),
  login: loginPage(),
  customerShell: <CustomerShell />,
  workerShell: <WorkerShell />,
};

/** The root of the real application. */
export function CustomerApp() {
  const container = useContainer();
  const navigator = container.notifier(navigatorProvider);
  const lifecycle = container.notifier(customerAppLifecycleProvider);
  const firstScreen = useValue(firstScreenProvider);
  useEffect(() => connectBackButton(navigator), [navigator]);
  useListen(authProvider, ({ logoutError }, previous) => {
    if (logoutError && logoutError !== previous?.logoutError) CorvaneToast.error(logoutError.message);
  });
  return (
    <AppStartupGate onComplete={() => lifecycle.completeStartup()}>
      <RouteFallbacksContext value={pageFallbacks}>
        <NavigationView root={firstScreens[firstScreen]} overlay={<CorvaneToastOverlay />} />
      </RouteFallbacksContext>
    </AppStartupGate>
  );
}
