/*
 * Sets a new password after a code sent by phone or email has been entered. The page holds the
 * three typed fields; its controller holds the channel, the countdown, the running action and the
 * error. Sending and submitting exclude each other, and a busy auth state blocks both. An error
 * about the code is shown at its field and other failures as a toast. Success announces the new
 * sign-in and then closes the page.
 */
import { useRef, useState } from 'react';
import type { PasswordChangeChannel } from '#api/auth-api.ts';
import passwordIcon from '#assets/images/settings-permission.svg';
import { errorText } from '#core/errors/error-text.ts';
import { authProvider } from '#features/auth/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { notifier, useProviders, useValue } from '#runtime/providers/index.ts';
import { focusUnlessTyping, putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvanePasswordInput } from '#shared/ui/forms/corvane-password-input.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  ChangePasswordController,
  isCodeError,
  newPasswordError,
} from '../application/change-password-controller.ts';
import styles from './account-form.module.css';
import { VerificationCodeField } from './verification-code-field.tsx';

/** Where the code can be sent; at least one of them is there. */
interface ChangePasswordPageProps {
  /**
   * Arrives already masked and is shown as it is. Its presence also makes the phone the first
   * channel.
   */
  maskedPhone?: string | undefined;
  /**
   * Shown in full once the email channel is chosen. The choice of channel appears only when both
   * are there.
   */
  email?: string | undefined;
}

/**
 * Labels for the radio buttons, keyed by the channel values that the controller takes.
 */
const channels = { PHONE: '手机号验证', EMAIL: '邮箱验证' } as const;

/** Sets a new password, which signs the person out everywhere. */
export function ChangePasswordPage({ maskedPhone, email }: ChangePasswordPageProps) {
  // Kept in state so that rendering again doesn't replace the controller. The channel is chosen
  // once: PHONE with a masked number, otherwise EMAIL.
  const [provider] = useState(() =>
    notifier('changePasswordForm', () => new ChangePasswordController(maskedPhone ? 'PHONE' : 'EMAIL')),
  );
  const controller = useProviders().notifier(provider);
  const state = useValue(provider);
  const isAuthBusy = useValue(authProvider, ({ isBusy }) => isBusy);
  // Covers sending, submitting and auth work together. While a code is being sent, for example,
  // the submit button has no handler, but its spinner stays off because that looks for 'submit'
  // alone.
  const isBusy = state.action !== undefined || isAuthBusy;
  const route = useRoute();
  const form = useCorvaneForm();
  const codeField = useRef<HTMLElement>(null);
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');

  // The code is cleared only if the controller reports that it took the new channel, since a code
  // sent to the phone is no use for the email.
  const selectChannel = (channel: PasswordChangeChannel) => {
    if (controller.selectChannel(channel)) setCode('');
  };
  // Reads the controller's state at this moment. The state captured by the render dates from
  // before the request and may not have the error yet.
  const showFailure = (error: unknown) => {
    // The field says what is wrong with the code.
    if (isCodeError(controller.state)) focusUnlessTyping(codeField.current);
    else CorvaneToast.error(errorText(error));
  };
  const sending = useAction(async () => {
    // A falsy result means no code went out, so neither the focus nor the toast follows.
    if (!(await controller.send())) return;
    // Leads on to the next thing to fill in, unless the person is typing already.
    focusUnlessTyping(codeField.current);
    return { success: '验证码已发送' };
  }, showFailure);
  const submission = useAction(
    async () => {
      putKeyboardAway();
      // The order matters: an invalid form short-circuits, so the controller isn't asked. A falsy
      // answer from it also ends here, with the page and its fields left as they are.
      if (!form.validate() || !(await controller.submit(code, password))) return;
      // The sign-out may have taken this page away already.
      CorvaneToast.success('登录密码已更新，请重新登录');
      // The result is ignored, because the toast above is due whether or not there was still a
      // page to close.
      route.close();
    },
    showFailure,
    { tellsElsewhere: '登录密码可能未修改，请返回重试' },
  );
  // The button and the keyboard action of the last field share this handler, so while busy both
  // are off and a second submission can't start from either.
  const submit = isBusy ? undefined : () => void submission.run();

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="修改密码" />}
      backgroundColor="surface"
      className={styles.page}
    >
      <CorvaneForm form={form} className={styles.form}>
        {maskedPhone && email && (
          <div className={styles.channels} role="radiogroup" data-testid="passwordVerificationChannel">
            {(['PHONE', 'EMAIL'] as const).map((channel) => (
              <CorvanePressable
                key={channel}
                className={styles.channel}
                role="radio"
                aria-checked={channel === state.channel}
                onPressed={isBusy ? undefined : () => selectChannel(channel)}
              >
                {channels[channel]}
              </CorvanePressable>
            ))}
          </div>
        )}
        <p className={styles.target}>{state.channel === 'PHONE' ? maskedPhone : email}</p>
        <h2 className={styles.label}>验证码</h2>
        <VerificationCodeField
          code={code}
          onChanged={(text) => {
            setCode(text);
            // The message was about the code as it stood before, so it goes as soon as the text
            // changes.
            controller.clearCodeError();
          }}
          errorText={isCodeError(state) ? state.error?.message : undefined}
          seconds={state.seconds}
          isSending={state.action === 'send'}
          onSend={isBusy ? undefined : () => void sending.run()}
          ref={codeField}
          testId="changePasswordCodeField"
          sendTestId="changePasswordSendCodeButton"
        />
        <h2 className={styles.label}>新密码</h2>
        <CorvanePasswordInput
          name="新密码"
          hint="请输入新密码"
          icon={passwordIcon}
          value={password}
          onChanged={setPassword}
          textInputAction="next"
          autofillHint="newPassword"
          validator={newPasswordError}
          testId="changePasswordNewField"
          visibilityTestId="changePasswordVisibilityButton"
        />
        <p className={styles.note}>8–64 位，需包含字母和数字，不含空格</p>
        <h2 className={styles.label}>确认新密码</h2>
        <CorvanePasswordInput
          name="确认密码"
          hint="请再次输入新密码"
          icon={passwordIcon}
          value={confirmation}
          onChanged={setConfirmation}
          onSubmitted={submit}
          textInputAction="done"
          autofillHint="newPassword"
          validator={(text) => {
            // Tested first, so an empty field is asked for instead of being called a mismatch,
            // even when the new password is empty too.
            if (!text) return '请再次输入新密码';
            // Compares exactly, without trimming or folding case: "abc12345" against "Abc12345" is
            // a mismatch.
            return text === password ? undefined : '两次输入的密码不一致';
          }}
          testId="changePasswordConfirmationField"
          visibilityTestId="changePasswordConfirmationVisibilityButton"
        />
        <CorvaneButton
          size="large"
          expand
          label="确认修改"
          loading={state.action === 'submit'}
          onPressed={submit}
          className={styles.submit}
          testId="changePasswordSubmitButton"
        />
        <p className={`${styles.note} ${styles.centred}`}>修改后需要重新登录，其他设备上的登录也将退出。</p>
      </CorvaneForm>
    </CorvanePage>
  );
}
