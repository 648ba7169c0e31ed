import type { Ref } from 'react';
import codeIcon from '#assets/images/settings-verification.svg';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import styles from './account-form.module.css';
import { CorvaneAccountIcon } from './corvane-account-icon.tsx';

interface VerificationCodeFieldProps {
  code: string;
  onChanged: (code: string) => void;
  /** Without it the keyboard leads to the next field. */
  onSubmitted?: () => void;
  /** Something runs that the code was given to. It keeps the focus. */
  readOnly?: boolean;
  /** What is said about anything but six digits. */
  message?: string;
  /** What the backend said about the code. */
  errorText?: string | undefined;
  /** Until another code may be sent. */
  seconds: number;
  isSending?: boolean;
  /** Sends a code; nothing can be sent without it. */
  onSend: (() => void) | undefined;
  ref?: Ref<HTMLElement>;
  testId: string;
  sendTestId: string;
}

/** The six digits that were sent to the person, and the button that sends them. */
export function VerificationCodeField({
  code,
  message = '请输入 6 位验证码',
  errorText,
  seconds,
  isSending,
  onSend,
  sendTestId,
  ...input
}: VerificationCodeFieldProps) {
  return (
    <CorvaneFormInput
      {...input}
      value={code}
      hint="请输入 6 位验证码"
      icon={<CorvaneAccountIcon asset={codeIcon} />}
      trailing={
        <CorvaneButton
          type="text"
          size="small"
          label={seconds > 0 ? `${seconds}s 后重发` : '获取验证码'}
          loading={isSending}
          onPressed={seconds > 0 ? undefined : onSend}
          className={styles.sendCode}
          testId={sendTestId}
        />
      }
      keyboardType="number"
      textInputAction={input.onSubmitted ? 'done' : 'next'}
      autofillHint="oneTimeCode"
      formatters={[digitsOnly]}
      maxLength={6}
      validator={(text) => (/^\d{6}$/.test(text) ? undefined : message)}
      validateOn="leave"
      forceErrorText={errorText}
    />
  );
}
