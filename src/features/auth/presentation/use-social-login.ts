import { AppleLoginException } from '#core/apple/apple-login.ts';
import { WechatOpenSdkException } from '#core/wechat/wechat-open-sdk-exception.ts';
import { useStillHere } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';
import { nativeLoginProvider } from '../application/native-login-controller.ts';
import type { SocialLoginPhoneBindingRequired, SocialLoginProvider } from '../domain/social-login.ts';
import { tellSignInNews } from './tell-sign-in-news.ts';
import { useAgreement } from './use-agreement.ts';

interface SocialLoginOptions {
  tellFailure: () => void;
  /** The person comes for the first time and has no phone number yet. */
  onBindingRequired: (binding: SocialLoginPhoneBindingRequired) => void;
}

/** Signs in with the account of another app. */
export function useSocialLogin({ tellFailure, onBindingRequired }: SocialLoginOptions) {
  const container = useContainer();
  const stillHere = useStillHere();
  const { ensureAccepted } = useAgreement();
  return async (provider: SocialLoginProvider) => {
    if (!(await ensureAccepted())) return;
    try {
      const result = await container.notifier(nativeLoginProvider).social(provider);
      if (!result || !stillHere()) return;
      if (!result.outcome) tellFailure();
      else if (result.outcome.kind === 'authenticated') tellSignInNews(container.notifier(authProvider));
      else onBindingRequired(result.outcome);
    } catch (error) {
      if (!(error instanceof WechatOpenSdkException || error instanceof AppleLoginException)) throw error;
      if (stillHere()) CorvaneToast.error(error.message);
    }
  };
}
