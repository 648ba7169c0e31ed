import { AppleLoginException } from '#core/apple/apple-login.ts';
import { WechatOpenSdkException } from '#core/wechat/wechat-open-sdk.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';
import { nativeLoginProvider } from '../application/native-login-controller.ts';
import { OneClickLoginException, OneClickLoginSwitchRequested } from '../data/one-click-login-service.ts';
import type { SocialLoginPhoneBindingRequired, SocialLoginProvider } from '../domain/auth-repository.ts';
import { useAgreementCheck } from './auth-agreement.tsx';
import { showSignInNotices } from './sign-in-outcome.tsx';

interface CarrierLoginOptions {
  /** The sign-in with WeChat that waits for a phone number. */
  binding?: SocialLoginPhoneBindingRequired;
  showFailure: () => void;
  /** In the carrier's screen, the person asked to use another phone number. */
  onOtherNumber: () => void;
}

/** Long enough to read what to do about the SIM card. */
const carrierFailureMs = 6000;

/** Signs in with the number of the SIM card. */
export function useCarrierLogin({ binding, showFailure, onOtherNumber }: CarrierLoginOptions) {
  const providers = useProviders();
  const checkAgreement = useAgreementCheck();
  return async () => {
    if (!(await checkAgreement())) return;
    try {
      const signedIn = await providers.notifier(nativeLoginProvider).carrier(binding);
      if (signedIn) showSignInNotices(providers.notifier(authProvider));
      else if (signedIn === false) showFailure();
    } catch (error) {
      if (error instanceof OneClickLoginSwitchRequested) onOtherNumber();
      else if (!(error instanceof OneClickLoginException)) throw error;
      else if (error.code !== 'CANCELLED') CorvaneToast.error(error.message, carrierFailureMs);
    }
  };
}

interface SocialLoginOptions {
  showFailure: () => void;
  /** The person signs in for the first time and has no phone number yet. */
  onBindingRequired: (binding: SocialLoginPhoneBindingRequired) => void;
}

/** Signs in with the account of another app. */
export function useSocialLogin({ showFailure, onBindingRequired }: SocialLoginOptions) {
  const providers = useProviders();
  const checkAgreement = useAgreementCheck();
  return async (provider: SocialLoginProvider) => {
    if (!(await checkAgreement())) return;
    try {
      const result = await providers.notifier(nativeLoginProvider).social(provider);
      if (!result) return;
      if (!result.outcome) showFailure();
      else if (result.outcome.kind === 'authenticated') showSignInNotices(providers.notifier(authProvider));
      else onBindingRequired(result.outcome);
    } catch (error) {
      if (!(error instanceof WechatOpenSdkException || error instanceof AppleLoginException)) throw error;
      CorvaneToast.error(error.message);
    }
  };
}
