import { useRef, useState } from 'react';
import passwordIcon from '#assets/auth/password-outline.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { focusUnlessTyping } from '#runtime/put-keyboard-away.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvanePasswordInput } from '#shared/ui/forms/corvane-password-input.tsx';
import { CorvanePhoneInput } from '#shared/ui/forms/corvane-phone-input.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { authProvider } from '../application/auth-controller.ts';
import { AuthAgreementControl, useAgreementCheck } from './auth-agreement.tsx';
import styles from './sign-in-form.module.css';
import { showSignInFailure } from './sign-in-outcome.tsx';
import { LoginBrandHeader, SignInPage } from './sign-in-page.tsx';

/** Signs in with a password, and closes when the person is signed in. */
export function PasswordLoginPage() {
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const route = useRoute();
  const checkAgreement = useAgreementCheck();
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const form = useCorvaneForm();
  const passwordField = useRef<HTMLElement>(null);
  const [phone, setPhone] = useState('');
  const [password, setPassword] = useState('');
  const [passwordError, setPasswordError] = useState<string>();

  /** The message below the password blames the phone number, too. */
  const correct = (change: (text: string) => void) => (text: string) => {
    change(text);
    setPasswordError(undefined);
  };
  const signIn = async () => {
    // The button may not have been drawn as busy yet when a second tap comes.
    if (auth.state.isBusy) return;
    passwordField.current?.blur();
    if (!form.validate() || !(await checkAgreement())) return;
    const signedIn = await auth.loginWithPassword(phone, password);
    if (!route.isOpen()) return;
    if (signedIn) return void route.close();
    const error = auth.takeError();
    if (error?.code !== 'ACCOUNT_CREDENTIALS_INVALID') {
      return showSignInFailure(providers, error, '登录失败，请稍后重试');
    }
    setPasswordError(error.message);
    focusUnlessTyping(passwordField.current);
  };

  return (
    <SignInPage>
      <LoginBrandHeader />
      <CorvaneForm form={form} className={styles.form}>
        <CorvanePhoneInput value={phone} onChanged={correct(setPhone)} testId="passwordLoginPhoneField" />
        <CorvanePasswordInput
          name="密码"
          hint="请输入密码"
          icon={passwordIcon}
          value={password}
          onChanged={correct(setPassword)}
          onSubmitted={() => void signIn()}
          textInputAction="done"
          autofillHint="password"
          validator={(text) => (text.length < shortestPassword ? '请输入至少 8 位密码' : undefined)}
          forceErrorText={passwordError}
          ref={passwordField}
          testId="passwordLoginPasswordField"
          visibilityTestId="passwordVisibilityButton"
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

const shortestPassword = 8;
