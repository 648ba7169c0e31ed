import { useRef, useState } from 'react';
import smsIcon from '#assets/auth/sms-outline.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { focusUnlessTyping } from '#runtime/put-keyboard-away.ts';
import { CorvaneLoginIcon } from '#shared/ui/account/corvane-login-icon.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { CorvanePhoneInput, phoneError } from '#shared/ui/forms/corvane-phone-input.tsx';
import { digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import type { ValidateOn } from '#shared/ui/forms/use-form-field.ts';
import { type AuthError, authProvider } from '../application/auth-controller.ts';
import { loginSmsProvider } from '../application/login-sms-controller.ts';
import { useAgreementCheck } from './auth-agreement.tsx';
import styles from './sign-in-form.module.css';

interface SmsCodeFormOptions {
  phone: string;
  onPhoneChanged: (phone: string) => void;
  /** Returns whether it succeeded; a failure is the `error` of `authProvider`. */
  signIn: (phone: string, code: string) => Promise<boolean>;
  onSignedIn: () => void;
  /** Shows a failure that isn't about the code. */
  showFailure: (error: AuthError | undefined) => void;
}

const codeErrors = ['OTP_INVALID', 'OTP_EXPIRED', 'OTP_ATTEMPTS_EXCEEDED'];

/** What `<SmsCodeFields>` shows: a phone number and the code that is sent to it. */
export function useSmsCodeForm({
  phone,
  onPhoneChanged,
  signIn,
  onSignedIn,
  showFailure,
}: SmsCodeFormOptions) {
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const route = useRoute();
  const attempt = useAttempt();
  const checkAgreement = useAgreementCheck();
  const handle = useCorvaneForm();
  const phoneField = useRef<HTMLElement>(null);
  const codeField = useRef<HTMLElement>(null);
  const [code, setCode] = useState('');
  const [errors, setErrors] = useState<{ phone?: string; code?: string }>({});

  const showAnyFailure = () => {
    if (!route.isOpen()) return;
    const error = auth.takeError();
    if (!error || !codeErrors.includes(error.code)) return showFailure(error);
    setErrors({ code: error.message });
    focusUnlessTyping(codeField.current);
  };

  return {
    handle,
    phone,
    code,
    errors,
    phoneField,
    codeField,
    showAnyFailure,

    changePhone(text: string) {
      onPhoneChanged(text);
      setErrors({});
    },

    changeCode(text: string) {
      setCode(text);
      setErrors(({ phone }) => ({ phone }));
    },

    sendCode: () =>
      attempt(async () => {
        // The buttons may not have been drawn as busy yet when a second tap comes.
        if (auth.state.isBusy || providers.read(loginSmsProvider) > 0) return;
        const error = phoneError(phone);
        if (error) {
          setErrors({ phone: error });
          phoneField.current?.focus();
          return;
        }
        if (!(await checkAgreement())) return;
        if (!(await providers.notifier(loginSmsProvider).sendCode(phone))) return showAnyFailure();
        // The error of the last code isn't about the new one.
        setErrors({});
        focusUnlessTyping(codeField.current);
        return { success: '验证码已发送' };
      }),

    async submit() {
      if (auth.state.isBusy) return;
      codeField.current?.blur();
      if (!handle.validate() || !(await checkAgreement())) return;
      if (await signIn(phone, code)) onSignedIn();
      else showAnyFailure();
    },
  };
}

type SmsCodeForm = ReturnType<typeof useSmsCodeForm>;

interface SmsCodeFieldsProps {
  form: SmsCodeForm;
  submitLabel: string;
  validateOn: ValidateOn;
}

/** A phone number, the code that is sent to it, and the button that submits them. */
export function SmsCodeFields({ form, submitLabel, validateOn }: SmsCodeFieldsProps) {
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const submit = () => void form.submit();
  return (
    <CorvaneForm form={form.handle} className={styles.form}>
      <CorvanePhoneInput
        value={form.phone}
        onChanged={form.changePhone}
        validateOn={validateOn}
        forceErrorText={form.errors.phone}
        ref={form.phoneField}
        testId="phoneField"
      />
      <CorvaneFormInput
        hint="请输入验证码"
        icon={<CorvaneLoginIcon asset={smsIcon} />}
        trailing={<SendCodeButton onPressed={isBusy ? undefined : () => void form.sendCode()} />}
        keyboardType="number"
        textInputAction="done"
        autofillHint="oneTimeCode"
        formatters={[digitsOnly]}
        maxLength={6}
        value={form.code}
        onChanged={form.changeCode}
        onSubmitted={submit}
        validator={(code) => (/^\d{6}$/.test(code) ? undefined : '请输入验证码')}
        validateOn={validateOn}
        forceErrorText={form.errors.code}
        ref={form.codeField}
        testId="codeField"
      />
      <CorvaneButton
        size="large"
        expand
        label={submitLabel}
        loading={isBusy}
        onPressed={submit}
        className={styles.submit}
        testId="loginButton"
      />
    </CorvaneForm>
  );
}

function SendCodeButton({ onPressed }: { onPressed: (() => void) | undefined }) {
  const secondsLeft = useValue(loginSmsProvider);
  return (
    <CorvaneButton
      type="text"
      size="small"
      label={secondsLeft > 0 ? `${secondsLeft}s` : '获取验证码'}
      onPressed={secondsLeft > 0 ? undefined : onPressed}
      className={styles.sendCode}
      testId="sendCodeButton"
    />
  );
}
