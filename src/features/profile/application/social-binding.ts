import { type AccountBindingProvider, accountBindingProviders } from '#api/account-bindings-models.ts';
import { accountProfileRepositoryProvider } from '#api/endpoints.ts';
import { AppleLogin } from '#core/apple/apple-login.ts';
import { StateError } from '#core/errors/state-error.ts';
import { wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { socialLoginAuthorizationServiceProvider } from '#features/auth/providers.ts';
import { command, type Providers } from '#runtime/providers/index.ts';
import { accountBindingsProvider } from './account-bindings.ts';

interface ProvenAccount {
  readonly provider: AccountBindingProvider;
  /** What the backend asks for. */
  readonly proof: object;
}

/** What people read elsewhere when it failed, in the other app or at the backend. */
export const mayBeUnbound = (provider: AccountBindingProvider) =>
  `${accountBindingProviders[provider].label}可能未绑定，请返回查看`;

/** Binds the person's account with another provider. Returns false when they turned back there. */
export async function bindSocialAccount(providers: Providers, provider: AccountBindingProvider) {
  const proof = await authorize[provider](providers);
  if (!proof) return false;
  await bindProvenAccount(providers, { provider, proof });
  return true;
}

export const bindProvenAccount = command('bindProvenAccount', {
  async send(ref, { provider, proof }: ProvenAccount) {
    await ref.read(accountProfileRepositoryProvider).manageBinding(provider, proof);
  },
  by: ({ provider }: ProvenAccount) => provider,
  wish: ({ provider }) => provider,
  find: async (ref, { provider }) =>
    (await ref.read(accountProfileRepositoryProvider).getBindings())[provider].bound,
  tellsElsewhere: ({ provider }) => mayBeUnbound(provider),
  renew: (ref) => ref.invalidate(accountBindingsProvider),
});

/** Each returns the proof that the backend asks for. */
const authorize: Record<AccountBindingProvider, (providers: Providers) => Promise<object | undefined>> = {
  async wechat(providers) {
    if (!(await providers.read(wechatOpenSdkProvider).isWechatInstalled())) {
      throw new StateError('请先安装微信，再进行绑定');
    }
    const code = await providers.read(socialLoginAuthorizationServiceProvider).authorizeWechat();
    return code === undefined ? undefined : { code };
  },
  async apple() {
    if (!(await AppleLogin.isAvailable())) throw new StateError('请在支持 Apple 登录的设备上绑定');
    return AppleLogin.authorize();
  },
};
