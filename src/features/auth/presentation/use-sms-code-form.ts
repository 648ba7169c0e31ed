import { useRef, useState } from 'react';
import { useStillHere } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';
import type { AuthError } from '../application/auth-state.ts';
import { loginSmsProvider } from '../application/login-sms-controller.ts';
import { phoneError } from './phone-field.tsx';
import { useAgreement } from './use-agreement.ts';

interface SmsCodeFormOptions {
  phone: string;
  onPhoneChanged: (phone: string) => void;
  /** Answers whether it succeeded; a failure is the `error` of `authProvider`. */
  signIn: (phone: string, code: string) => Promise<boolean>;
  onSignedIn: () => void;
  /** Tells a failure that isn't about the code. */
  tellFailure: (error: AuthError | undefined) => void;
}

const codeErrors = ['OTP_INVALID', 'OTP_EXPIRED', 'OTP_ATTEMPTS_EXCEEDED'];

/** What `<SmsCodeFields>` shows: a phone number and the code that is sent to it. */
export function useSmsCodeForm({
  phone,
  onPhoneChanged,
  signIn,
  onSignedIn,
  tellFailure,
}: SmsCodeFormOptions) {
  const container = useContainer();
  const auth = container.notifier(authProvider);
  const stillHere = useStillHere();
  const { ensureAccepted } = useAgreement();
  const handle = useCorvaneForm();
  const phoneField = useRef<HTMLElement>(null);
  const codeField = useRef<HTMLElement>(null);
  const [code, setCode] = useState('');
  const [errors, setErrors] = useState<{ phone?: string; code?: string }>({});

  const tellAnyFailure = () => {
    const error = auth.takeError();
    if (!error || !codeErrors.includes(error.code)) return tellFailure(error);
    setErrors({ code: error.message });
    codeField.current?.focus();
  };

  return {
    handle,
    phone,
    code,
    errors,
    phoneField,
    codeField,
    tellAnyFailure,

    changePhone(text: string) {
      onPhoneChanged(text);
      setErrors({});
    },

    changeCode(text: string) {
      setCode(text);
      setErrors(({ phone }) => ({ phone }));
    },

    async sendCode() {
      // The buttons may not have been drawn as busy yet when a second tap comes.
      if (auth.state.isBusy || container.read(loginSmsProvider) > 0) return;
      const error = phoneError(phone);
      if (error) {
        setErrors({ phone: error });
        phoneField.current?.focus();
        return;
      }
      if (!(await ensureAccepted())) return;
      const sent = await container.notifier(loginSmsProvider).sendCode(phone);
      if (!stillHere()) return;
      if (!sent) return tellAnyFailure();
      // What was wrong with the last code says nothing about the new one.
      setErrors({});
      codeField.current?.focus();
      CorvaneToast.success('验证码已发送');
    },

    async submit() {
      if (auth.state.isBusy) return;
      codeField.current?.blur();
      if (!handle.validate() || !(await ensureAccepted())) return;
      const signedIn = await signIn(phone, code);
      if (!stillHere()) return;
      if (signedIn) onSignedIn();
      else tellAnyFailure();
    },
  };
}

export type SmsCodeForm = ReturnType<typeof useSmsCodeForm>;
