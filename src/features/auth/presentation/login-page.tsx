import { useEffect, useState } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useContainer, useListen, useValue } from '#runtime/providers/index.ts';
import { authProvider } from '../application/auth-controller.ts';
import { loginMethodsProvider } from '../application/login-methods-controller.ts';
import { loginSmsProvider } from '../application/login-sms-controller.ts';
import type { SocialLoginPhoneBindingRequired } from '../domain/social-login.ts';
import { AuthAgreementControl } from './auth-agreement-control.tsx';
import { CancellationStatusNotice } from './cancellation-status-notice.tsx';
import { ConnectivityNotice } from './connectivity-notice.tsx';
import { LoginBrandHeader } from './login-brand-header.tsx';
import { LoginMethods } from './login-methods.tsx';
import styles from './login-page.module.css';
import { PhoneBinding } from './phone-binding.tsx';
import { PhoneBindingIntro } from './phone-binding-intro.tsx';
import { SignInPage } from './sign-in-page.tsx';

/**
 * Offers the ways to sign in. A person who comes with WeChat for the first time is then asked for a phone number, on
 * the same page. It never navigates away: the application's root puts a shell in its place.
 */
export function LoginPage() {
  const container = useContainer();
  const cancellation = useValue(authProvider, (state) => state.cancellationStatus);
  const [binding, setBinding] = useState<SocialLoginPhoneBindingRequired>();
  // Stays when the time for binding it has run out and the person begins again.
  const [phone, setPhone] = useState('');

  // Whoever closes the page with the code and opens it again finds the countdown where it is.
  useListen(loginSmsProvider, () => {});
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state === 'resumed') container.notifier(loginMethodsProvider).resume();
      }),
    [container],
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
