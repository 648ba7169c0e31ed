import { useStillHere } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';
import { nativeLoginProvider } from '../application/native-login-controller.ts';
import { OneClickLoginException, OneClickLoginSwitchRequested } from '../data/one-click-login-service.ts';
import type { SocialLoginPhoneBindingRequired } from '../domain/social-login.ts';
import { tellSignInNews } from './tell-sign-in-news.ts';
import { useAgreement } from './use-agreement.ts';

interface CarrierLoginOptions {
  /** The sign-in with WeChat that waits for a phone number. */
  binding?: SocialLoginPhoneBindingRequired;
  tellFailure: () => void;
  /** In the carrier's screen, the person asked to use another phone number. */
  onOtherNumber: () => void;
}

/** Long enough to read what to do about the SIM card. */
const failureShownMs = 6000;

/** Signs in with the number of the SIM card. */
export function useCarrierLogin({ binding, tellFailure, onOtherNumber }: CarrierLoginOptions) {
  const container = useContainer();
  const stillHere = useStillHere();
  const { ensureAccepted } = useAgreement();
  return async () => {
    if (!(await ensureAccepted())) return;
    try {
      const signedIn = await container.notifier(nativeLoginProvider).carrier(binding);
      if (signedIn === undefined || !stillHere()) return;
      if (signedIn) tellSignInNews(container.notifier(authProvider));
      else tellFailure();
    } catch (error) {
      if (!stillHere()) return;
      if (error instanceof OneClickLoginSwitchRequested) onOtherNumber();
      else if (!(error instanceof OneClickLoginException)) throw error;
      else if (error.code !== 'CANCELLED') CorvaneToast.error(error.message, failureShownMs);
    }
  };
}
