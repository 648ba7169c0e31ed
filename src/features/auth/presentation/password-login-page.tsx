import { useRef, useState } from 'react';
import { useNavigator, useRoute, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { authProvider } from '../application/auth-controller.ts';
import { AuthAgreementControl } from './auth-agreement-control.tsx';
import { LoginBrandHeader } from './login-brand-header.tsx';
import { PasswordField } from './password-field.tsx';
import { PhoneField } from './phone-field.tsx';
import styles from './sign-in-form.module.css';
import { SignInPage } from './sign-in-page.tsx';
import { tellSignInFailure } from './tell-sign-in-failure.tsx';
import { useAgreement } from './use-agreement.ts';

/** Signs in with a password, and closes when the person is signed in. */
export function PasswordLoginPage() {
  const auth = useContainer().notifier(authProvider);
  const navigator = useNavigator();
  const route = useRoute();
  const stillHere = useStillHere();
  const { ensureAccepted } = useAgreement();
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const form = useCorvaneForm();
  const passwordField = useRef<HTMLElement>(null);
  const [phone, setPhone] = useState('');
  const [password, setPassword] = useState('');
  const [passwordError, setPasswordError] = useState<string>();

  const signIn = async () => {
    // The button may not have been drawn as busy yet when a second tap comes.
    if (auth.state.isBusy) return;
    passwordField.current?.blur();
    if (!form.validate() || !(await ensureAccepted())) return;
    const signedIn = await auth.loginWithPassword(phone, password);
    if (!stillHere()) return;
    if (signedIn) return route.close();
    const error = auth.takeError();
    if (error?.code !== 'ACCOUNT_CREDENTIALS_INVALID') {
      return tellSignInFailure(navigator, error, '登录失败，请稍后重试');
    }
    setPasswordError(error.message);
    passwordField.current?.focus();
  };

  return (
    <SignInPage>
      <LoginBrandHeader />
      <CorvaneForm form={form} className={styles.form}>
        <PhoneField value={phone} onChanged={setPhone} testId="passwordLoginPhoneField" />
        <PasswordField
          value={password}
          onChanged={(text) => {
            setPassword(text);
            setPasswordError(undefined);
          }}
          onSubmitted={() => void signIn()}
          errorText={passwordError}
          ref={passwordField}
        />
        <CorvaneButton
          size="large"
          expand
          label="登录"
          loading={isBusy}
          onPressed={() => void signIn()}
          className={styles.submit}
          testId="passwordLoginSubmitButton"
        />
      </CorvaneForm>
      <AuthAgreementControl />
    </SignInPage>
  );
}
