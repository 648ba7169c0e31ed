/*
 * Shows a splash with the consent dialog over it until the controller's state holds the real
 * application, then renders that instead. The dialog is a route on the consent screen's own stack
 * and gets opened from an effect.
 */
import { useEffect } from 'react';
import {
  connectBackButton,
  NavigationView,
  routeStackProvider,
  useBackGuard,
} from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneToastOverlay } from '#shared/ui/toast/corvane-toast-overlay.tsx';
import { AppSplash } from '../startup/app-splash.tsx';
import { privacyConsentProvider } from './privacy-consent-controller.ts';
import { PrivacyConsentDialog } from './privacy-consent-dialog.tsx';

/** The first app: asks for consent and is then replaced by the real one. */
export function PrivacyConsentApp() {
  const application = useValue(privacyConsentProvider, (state) => state.application);
  return application ?? <ConsentScreen />;
}

function ConsentScreen() {
  const routes = useProviders().notifier(routeStackProvider);
  const asking = useValue(privacyConsentProvider, (state) => !state.restoring);
  // The effect returns what connectBackButton gives back, so React disconnects the button when the
  // real app takes over.
  useEffect(() => connectBackButton(routes), [routes]);
  useEffect(() => {
    // Waits until the stored answer has been read. More than one route means the dialog is already
    // open, so a repeated effect does not open a second one.
    if (!asking || routes.routes.length > 1) return;
    void routes.push(<PrivacyConsentDialog />, {
      kind: 'dialog',
      name: 'privacyConsent',
      label: '隐私政策提示',
      dismissible: false,
    });
  }, [asking, routes]);
  return <NavigationView root={<ConsentBackground />} overlay={<CorvaneToastOverlay />} />;
}

function ConsentBackground() {
  useBackGuard(() => false);
  return <AppSplash />;
}
