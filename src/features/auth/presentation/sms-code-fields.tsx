import smsIcon from '#assets/auth/sms-outline.svg';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneLoginIcon } from '#shared/ui/account/corvane-login-icon.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import type { ValidateOn } from '#shared/ui/forms/use-form-field.ts';
import { authProvider } from '../application/auth-controller.ts';
import { loginSmsProvider } from '../application/login-sms-controller.ts';
import { PhoneField } from './phone-field.tsx';
import styles from './sign-in-form.module.css';
import type { SmsCodeForm } from './use-sms-code-form.ts';

interface SmsCodeFieldsProps {
  form: SmsCodeForm;
  submitLabel: string;
  validateOn: ValidateOn;
}

/** A phone number, the code that is sent to it, and the button that hands them in. */
export function SmsCodeFields({ form, submitLabel, validateOn }: SmsCodeFieldsProps) {
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const submit = () => void form.submit();
  return (
    <CorvaneForm form={form.handle} className={styles.form}>
      <PhoneField
        value={form.phone}
        onChanged={form.changePhone}
        validateOn={validateOn}
        errorText={form.errors.phone}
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
