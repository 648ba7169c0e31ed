/*
 * Keeps the text of the code field, fills it by typing or from the clipboard, and hands a complete
 * code to `onSubmit`. Checking and binding are left to the caller, who reports back through
 * `busy`, `loading` and `errorText`. Errors found here are kept apart from the caller's and are
 * shown in their place while there are any. Typing, pasting and submitting are all blocked while
 * one of the actions runs or the caller is busy.
 */
import { useState } from 'react';
import { host } from '#platform/host/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { accepting, inUpperCase } from '#shared/ui/forms/input-formatter.ts';
import { InputFrame } from '#shared/ui/forms/input-frame.tsx';
import { TextControl } from '#shared/ui/forms/text-control.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneInvitationCard } from './corvane-invitation-card.tsx';
import styles from './corvane-inviter-code-form.module.css';

interface CorvaneInviterCodeFormProps {
  /** Gets a complete code. */
  onSubmit: (code: string) => Promise<void>;
  /** Takes no input for the moment. */
  busy: boolean;
  /**
   * Shown on the submit button. It blocks nothing by itself: that is what `busy` is for.
   */
  loading: boolean;
  /** Why the last code was refused. */
  errorText: string | undefined;
  /**
   * Called at each change, typed or pasted, so that the caller can drop an error about the former
   * code.
   */
  onChanged: () => void;
}

/**
 * Matches capitals only, so what is typed or pasted has to be in upper case before it is tested.
 */
const completeCode = /^[A-Z0-9]{8}$/;
const formatters = [accepting(/[a-z0-9]/gi), inUpperCase];

/** Takes the code of whoever invited the customer, typed or pasted. */
export function CorvaneInviterCodeForm({
  onSubmit,
  busy,
  loading,
  errorText,
  onChanged,
}: CorvaneInviterCodeFormProps) {
  const [code, setCode] = useState('');
  const [ownError, setOwnError] = useState<string>();
  // Both errors were about the former text, so the one kept here and the caller's go together.
  const change = (text: string) => {
    setCode(text);
    setOwnError(undefined);
    onChanged();
  };

  const submission = useAction(
    async () => {
      // An incomplete code ends here: the caller hears nothing of it and no request is made.
      if (!completeCode.test(code)) return setOwnError('请输入8位用户邀请码');
      putKeyboardAway();
      setOwnError(undefined);
      await onSubmit(code);
    },
    () => setOwnError('绑定失败，请稍后重试'),
  );
  const paste = useAction(
    async () => {
      const text = await host.invoke('cn.kestrafe.customer/platform', 'readClipboard');
      // A clipboard without text counts as empty. Spaces and line breaks around the code do no
      // harm: " abcd2345 " becomes "ABCD2345".
      const pasted = (text ?? '').trim().toUpperCase();
      // The clipboard must hold the code and nothing else. A code within a sentence is refused,
      // and the field keeps what it had. A pasted code is not submitted by itself.
      if (completeCode.test(pasted)) change(pasted);
      else setOwnError(pasted ? '请复制完整的8位用户邀请码' : '剪贴板中没有可粘贴的邀请码');
    },
    () => setOwnError('无法读取剪贴板，请手动输入邀请码'),
  );
  // While the clipboard is being read nothing can be submitted that the pasted code would replace.
  const isBusy = busy || submission.isBusy || paste.isBusy;
  // Used by the button and by the keyboard's action key, so both are blocked at the same time.
  const submit = isBusy ? undefined : () => void submission.run();

  return (
    <CorvaneInvitationCard padding={20}>
      <CorvaneText as="h2" className={styles.title}>
        用户邀请码
      </CorvaneText>
      <InputFrame
        look="filled"
        className={styles.field}
        backgroundColor="#f6f6f6"
        hasText={code !== ''}
        errorText={ownError ?? errorText}
        trailing={
          <CorvaneButton
            type="text"
            label="粘贴"
            foregroundColor="#f5a000"
            onPressed={isBusy ? undefined : () => void paste.run()}
            testId="bindInviterPaste"
          />
        }
      >
        <TextControl
          value={code}
          onChanged={change}
          onSubmitted={submit}
          hint="请输入 8 位邀请码"
          textInputAction="done"
          textCapitalization="characters"
          formatters={formatters}
          maxLength={8}
          enabled={!isBusy}
          testId="bindInviterCodeField"
        />
      </InputFrame>
      <CorvaneButton
        expand
        size="large"
        label="绑定邀请人"
        backgroundColor="#ffe52d"
        loading={loading}
        onPressed={submit}
        testId="bindInviterSubmit"
      />
    </CorvaneInvitationCard>
  );
}
