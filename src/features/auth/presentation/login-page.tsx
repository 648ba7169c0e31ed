import { useEffect, useState } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useKept, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { authProvider } from '../application/auth-controller.ts';
import { loginMethodsProvider } from '../application/login-methods-controller.ts';
import { loginSmsProvider } from '../application/login-sms-controller.ts';
import type { SocialLoginPhoneBindingRequired } from '../domain/auth-repository.ts';
import { AuthAgreementControl } from './auth-agreement.tsx';
import { CancellationStatusNotice } from './cancellation-status-notice.tsx';
import { LoginMethods } from './login-methods.tsx';
import styles from './login-page.module.css';
import { PhoneBinding, PhoneBindingIntro } from './phone-binding.tsx';
import { LoginBrandHeader, SignInPage } from './sign-in-page.tsx';

/**
 * Offers the ways to sign in. Who signs in with WeChat for the first time is then asked for a phone number, on the
 * same page. It never navigates away: the app's root replaces it with a shell.
 */
export function LoginPage() {
  const providers = useProviders();
  const cancellation = useValue(authProvider, (state) => state.cancellationStatus);
  const [binding, setBinding] = useState<SocialLoginPhoneBindingRequired>();
  // Kept here, so that it survives when the time for binding has run out and the person starts again.
  const [phone, setPhone] = useState('');

  // Keeps the countdown running while the page with the code is closed and opened again.
  useKept(loginSmsProvider);
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state === 'resumed') providers.notifier(loginMethodsProvider).resume();
      }),
    [providers],
  );

  return (
    <SignInPage className={binding ? styles.binding : styles.choosing}>
      {binding ? <PhoneBindingIntro /> : <LoginBrandHeader />}
      {cancellation && <CancellationStatusNotice cancellation={cancellation} />}
      <ConnectivityNotice />
      {binding ? (
        <PhoneBinding
          binding={binding}
          phone={phone}
          onPhoneChanged={setPhone}
          onEnded={() => setBinding(undefined)}
        />
      ) : (
        <>
          <LoginMethods onBindingRequired={setBinding} />
          <AuthAgreementControl className={styles.agreement} />
        </>
      )}
    </SignInPage>
  );
}

/** Shown as long as the ways to sign in can't be loaded. */
function ConnectivityNotice() {
  const loginMethods = useProviders().notifier(loginMethodsProvider);
  const hasFailed = useValue(loginMethodsProvider, (state) => state.failed);
  if (!hasFailed) return null;
  return (
    <div className={styles.offline} role="status">
      <p>暂时无法连接网络，请检查网络及 App 联网权限。</p>
      <CorvaneButton type="text" label="重新加载" onPressed={() => void loginMethods.load()} />
    </div>
  );
}
