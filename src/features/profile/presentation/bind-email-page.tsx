/*
 * Binds an email address by sending a code to it and submitting both together. The page keeps what
 * is typed, while a controller made for this page holds the busy flag, the countdown, the error
 * and the address that the last code went to. The address is normalized the same way for
 * validating, sending, comparing and submitting, so blanks and capitals don't make it a different
 * one. Failures appear within the form, and a successful binding closes the page.
 */
import { useRef, useState } from 'react';
import emailIcon from '#assets/images/settings-email.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { notifier, useProviders, useValue } from '#runtime/providers/index.ts';
import { focusUnlessTyping, putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { CorvaneInlineFormError } from '#shared/ui/forms/corvane-inline-form-error.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  isValidBindingEmail,
  VerificationBindingController,
} from '../application/verification-binding-controller.ts';
import styles from './account-form.module.css';
import { CorvaneAccountIcon } from './corvane-account-icon.tsx';
import { VerificationCodeField } from './verification-code-field.tsx';

/** The same address, however it was typed. */
const normalized = (email: string) => email.trim().toLowerCase();

/** The form itself says why something failed. */
const shownInForm = () => {};

export function BindEmailPage() {
  // Made once per opening of the page and kept in state. Created on each render instead, it would
  // be a new provider every time and lose the countdown and the sent address.
  const [provider] = useState(() =>
    notifier('emailBinding', () => new VerificationBindingController('email')),
  );
  const binding = useProviders().notifier(provider);
  const { busy, seconds, error } = useValue(provider);
  const route = useRoute();
  const form = useCorvaneForm();
  const codeField = useRef<HTMLElement>(null);
  const [email, setEmail] = useState('');
  const [code, setCode] = useState('');
  useStayWhile(busy);

  const changeEmail = (text: string) => {
    setEmail(text);
    // The code is good for the address that it was sent to.
    if (normalized(text) !== binding.state.sentTo) setCode('');
    // The error was about the earlier input, so it goes with the first edit.
    binding.clearError();
  };
  const sending = useAction(async () => {
    // A falsy result ends here: no toast, and the code typed so far stays.
    if (!(await binding.send(normalized(email)))) return;
    // A code typed before this belongs to an earlier message, so the field starts empty.
    setCode('');
    // Sending takes a while, and the person may be typing by then; the focus moves to the code
    // only if they aren't.
    focusUnlessTyping(codeField.current);
    return { success: '验证码已发送' };
  }, shownInForm);
  // Run by the button and by the code field's keyboard action alike.
  const submission = useAction(async () => {
    putKeyboardAway();
    // Invalid input stops here, before a request is made.
    if (!form.validate()) return;
    const result = await binding.submit(normalized(email), code);
    // A result other than 'bound' leaves the page open. The toast also needs close() to report
    // success, so it doesn't appear for a page that was no longer there to close.
    if (result === 'bound' && route.close()) CorvaneToast.success('邮箱绑定成功');
  }, shownInForm);

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="绑定邮箱" />}
      backgroundColor="surface"
      className={styles.page}
    >
      <CorvaneForm form={form} className={styles.form}>
        <CorvaneFormInput
          hint="请输入邮箱地址"
          icon={<CorvaneAccountIcon asset={emailIcon} />}
          keyboardType="email"
          textInputAction="next"
          autofillHint="email"
          value={email}
          onChanged={changeEmail}
          enabled={!busy}
          validator={(text) => (isValidBindingEmail(normalized(text)) ? undefined : '请输入有效的邮箱地址')}
          validateOn="leave"
          testId="bindEmailField"
        />
        <VerificationCodeField
          code={code}
          onChanged={setCode}
          onSubmitted={() => void submission.run()}
          readOnly={busy}
          message="请输入6位邮箱验证码"
          seconds={seconds}
          onSend={busy ? undefined : () => void sending.run()}
          ref={codeField}
          testId="bindEmailCode"
          sendTestId="bindEmailSend"
        />
        {error && <CorvaneInlineFormError message={error} className={styles.error} />}
        <CorvaneButton
          size="large"
          expand
          label="验证并绑定"
          loading={busy}
          onPressed={() => void submission.run()}
          className={styles.submit}
          testId="bindEmailSubmit"
        />
      </CorvaneForm>
    </CorvanePage>
  );
}
