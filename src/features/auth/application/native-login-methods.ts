import { AppleLogin } from '#core/apple/apple-login.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

/** Which ways to sign in this device can do. */
export interface NativeLoginMethods {
  readonly apple: boolean;
  readonly wechat: boolean;
}

const checkLimitMs = 10_000;

export const nativeLoginMethodsProvider = asyncProvider<NativeLoginMethods>(
  'nativeLoginMethods',
  async (ref) => {
    const wechatSdk = ref.watch(wechatOpenSdkProvider);
    const [apple, wechat] = await Promise.all([
      isConfirmed(AppleLogin.isAvailable()),
      isConfirmed(wechatSdk.isWechatInstalled()),
    ]);
    return { apple, wechat };
  },
);

/** A check that fails or takes too long counts as a no. */
const isConfirmed = (check: Promise<boolean>) => withTimeLimit(checkLimitMs, check).catch(() => false);
