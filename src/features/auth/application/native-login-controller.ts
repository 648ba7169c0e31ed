import { AppleLogin } from '#core/apple/apple-login.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { AsyncNotifier, AsyncValue, Notifier, notifier, type Ref } from '#runtime/providers/index.ts';
import {
  OneClickLoginException,
  oneClickLoginServiceProvider,
  simUnavailableText,
} from '../data/one-click-login-service.ts';
import { socialLoginAuthorizationServiceProvider } from '../data/social-login-authorization-service.ts';
import type {
  SocialLoginOutcome,
  SocialLoginPhoneBindingRequired,
  SocialLoginProvider,
} from '../domain/auth-repository.ts';
import { authProvider } from './auth-controller.ts';

/** Which ways to sign in this device can do. */
interface NativeLoginMethods {
  readonly apple: boolean;
  readonly wechat: boolean;
}

/** The other ways to sign in don't wait longer for the phone. */
const patienceMs = 2_000;

class NativeLoginMethodsController extends AsyncNotifier<NativeLoginMethods> {
  override async build() {
    const { ref } = this;
    const apple = await AppleLogin.isAvailable();
    const isInstalled = ref
      .watch(wechatOpenSdkProvider)
      .isWechatInstalled()
      .catch(() => false);
    const wechat = await withTimeLimit(patienceMs, isInstalled).catch(() => undefined);
    if (wechat === undefined) {
      void isInstalled.then((late) => {
        if (ref.alive) this.state = AsyncValue.of({ apple, wechat: late });
      });
    }
    return { apple, wechat: wechat ?? false };
  }
}

export const nativeLoginMethodsProvider = notifier(
  'nativeLoginMethods',
  () => new NativeLoginMethodsController(),
);

export type NativeLoginMethod = 'carrier' | SocialLoginProvider;

/**
 * Runs the ways to sign in that need the phone's help, one at a time; the state is the one that is running. They
 * return `undefined` when nothing was done: another one runs, the person cancelled, or the page is gone.
 */
export class NativeLoginController extends Notifier<NativeLoginMethod | undefined> {
  override build(): NativeLoginMethod | undefined {
    return undefined;
  }

  /** Signs in with the number of the SIM card, or binds it to the sign-in with WeChat that waits for one. */
  carrier(binding?: SocialLoginPhoneBindingRequired): Promise<boolean | undefined> {
    return this.#authorize('carrier', async (ref) => {
      const token = await carrierToken(ref);
      if (!ref.alive || token === undefined) return undefined;
      const auth = ref.notifier(authProvider);
      return binding
        ? auth.bindSocialLoginCarrierPhone(binding.bindingTicket, token)
        : auth.loginWithCarrierToken(token);
    });
  }

  /** Without an `outcome`, the backend refused the sign-in. */
  social(provider: SocialLoginProvider): Promise<{ readonly outcome?: SocialLoginOutcome } | undefined> {
    return this.#authorize(provider, async (ref) => {
      if (provider === 'apple') {
        await AppleLogin.authorize();
        return undefined;
      }
      const code = await ref.read(socialLoginAuthorizationServiceProvider).authorizeWechat();
      if (!ref.alive || code === undefined) return undefined;
      return { outcome: await ref.notifier(authProvider).loginWithWechat(code) };
    });
  }

  async #authorize<T>(method: NativeLoginMethod, action: (ref: Ref) => Promise<T>) {
    const { ref } = this;
    if (this.state || ref.read(authProvider).isBusy) return undefined;
    this.state = method;
    try {
      return await action(ref);
    } finally {
      this.state = undefined;
    }
  }
}

async function carrierToken(ref: Ref) {
  const oneClick = ref.read(oneClickLoginServiceProvider);
  const isAvailable = await oneClick.isAvailable();
  if (!ref.alive) return undefined;
  if (!isAvailable) throw new OneClickLoginException(simUnavailableText);
  return oneClick.getLoginToken();
}

export const nativeLoginProvider = notifier('nativeLogin', () => new NativeLoginController());
