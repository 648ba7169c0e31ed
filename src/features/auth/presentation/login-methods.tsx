import { type ReactNode, useState } from 'react';
import appleIcon from '#assets/auth/apple-fill.svg';
import passwordIcon from '#assets/auth/password-outline.svg';
import smsIcon from '#assets/auth/sms-outline.svg';
import wechatIcon from '#assets/auth/wechat-fill.svg';
import { lazyPage, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { TintedPicture } from '#shared/ui/icons/tinted-picture.tsx';
import { authProvider } from '../application/auth-controller.ts';
import { nativeLoginProvider } from '../application/native-login-controller.ts';
import type { SocialLoginPhoneBindingRequired } from '../domain/auth-repository.ts';
import { CorvaneLoginMethodsSkeleton } from './corvane-login-methods-skeleton.tsx';
import styles from './login-methods.module.css';
import { showSignInFailure, showSignInNotices } from './sign-in-outcome.tsx';
import { useCarrierLogin, useSocialLogin } from './use-native-login.ts';
import { useMethodRunner, useOfferedMethods } from './use-offered-methods.ts';

const smsLoginPage = lazyPage(() => import('./sms-login-page.tsx').then((module) => module.SmsLoginPage));
const passwordLoginPage = lazyPage(() =>
  import('./password-login-page.tsx').then((module) => module.PasswordLoginPage),
);

interface LoginMethodsProps {
  onBindingRequired: (binding: SocialLoginPhoneBindingRequired) => void;
}

/** A button for each way to sign in. */
export function LoginMethods(props: LoginMethodsProps) {
  const offered = useOfferedMethods();
  return offered.isPending ? (
    <CorvaneLoginMethodsSkeleton count={4} />
  ) : (
    <LoginButtons {...props} offered={offered} />
  );
}

interface LoginButtonsProps extends LoginMethodsProps {
  offered: ReturnType<typeof useOfferedMethods>;
}

function LoginButtons({ onBindingRequired, offered }: LoginButtonsProps) {
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const route = useRoute();
  const { run, isBusy } = useMethodRunner();
  // They come below the others then: somebody may be about to tap one of those.
  const [isSocialLate] = useState(!offered.wechat && !offered.apple);
  const running = useValue(nativeLoginProvider);

  const openSmsLogin = async () => {
    const signedIn = await route.push<boolean>(smsLoginPage(), { name: 'smsLogin' });
    if (signedIn) showSignInNotices(auth);
  };
  const openPasswordLogin = async () => {
    await route.push(passwordLoginPage(), { name: 'passwordLogin' });
    showSignInNotices(auth);
  };
  const showFailure = () => showSignInFailure(providers, auth.takeError());
  const socialLogin = useSocialLogin({ showFailure, onBindingRequired });
  const carrierLogin = useCarrierLogin({
    showFailure,
    onOtherNumber: () => void run('sms', openSmsLogin),
  });

  const whenFree = (action: () => Promise<void>) => (isBusy ? undefined : () => void action());
  const social = (
    <>
      {offered.wechat && (
        <AlternativeLoginButton
          label="微信登录"
          icon={<TintedPicture asset={wechatIcon} size={26} color="success" />}
          loading={running === 'wechat'}
          onPressed={whenFree(() => run('wechat', () => socialLogin('wechat')))}
          testId="wechatLoginButton"
        />
      )}
      {offered.apple && (
        <AlternativeLoginButton
          label="Apple 登录"
          icon={<TintedPicture asset={appleIcon} size={26} />}
          loading={running === 'apple'}
          onPressed={whenFree(() => run('apple', () => socialLogin('apple')))}
          testId="appleLoginButton"
        />
      )}
    </>
  );
  return (
    <div className={styles.methods}>
      {offered.carrier && (
        <CorvaneButton
          size="large"
          expand
          label="手机号一键登录"
          loading={running === 'carrier'}
          onPressed={whenFree(() => run('carrier', carrierLogin))}
          testId="quickLoginButton"
        />
      )}
      {!isSocialLate && social}
      <AlternativeLoginButton
        label="密码登录"
        icon={<TintedPicture asset={passwordIcon} />}
        onPressed={whenFree(openPasswordLogin)}
        testId="passwordLoginButton"
      />
      {offered.sms && (
        <AlternativeLoginButton
          label="短信登录"
          icon={<TintedPicture asset={smsIcon} />}
          onPressed={whenFree(() => run('sms', openSmsLogin))}
          testId="smsLoginToggle"
        />
      )}
      {isSocialLate && social}
    </div>
  );
}

interface AlternativeLoginButtonProps {
  label: string;
  icon: ReactNode;
  loading?: boolean;
  onPressed: (() => void) | undefined;
  testId: string;
}

function AlternativeLoginButton({ icon, ...button }: AlternativeLoginButtonProps) {
  return (
    <CorvaneButton
      {...button}
      type="outlined"
      size="large"
      expand
      leading={icon}
      borderColor="outlineVariant"
    />
  );
}
