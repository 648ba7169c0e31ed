import { type WechatOpenSdk, wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { provider } from '#runtime/providers/index.ts';

/** Asks the person, in the other app, whether they want to sign in with its account. */
export interface SocialLoginAuthorizationService {
  /** A code that the backend accepts once; `undefined` when the person cancelled. */
  authorizeWechat(): Promise<string | undefined>;
}

export class PlatformSocialLoginAuthorizationService implements SocialLoginAuthorizationService {
  readonly #wechat: WechatOpenSdk;

  constructor(wechat: WechatOpenSdk) {
    this.#wechat = wechat;
  }

  async authorizeWechat() {
    return (await this.#wechat.authorize())?.code;
  }
}

export const socialLoginAuthorizationServiceProvider = provider<SocialLoginAuthorizationService>(
  'socialLoginAuthorizationService',
  (ref) => new PlatformSocialLoginAuthorizationService(ref.read(wechatOpenSdkProvider)),
  { keep: true },
);
