import { type Ref, useState } from 'react';
import eyeOffIcon from '#assets/auth/eye-off-outline.svg';
import eyeIcon from '#assets/auth/eye-outline.svg';
import passwordIcon from '#assets/auth/password-outline.svg';
import { CorvaneLoginIcon } from '#shared/ui/account/corvane-login-icon.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';

interface PasswordFieldProps {
  value: string;
  onChanged: (password: string) => void;
  onSubmitted: () => void;
  errorText: string | undefined;
  ref: Ref<HTMLElement>;
}

const shortestPassword = 8;

/** A password is taken as it was typed, spaces included. It can be made visible. */
export function PasswordField({ errorText, ...input }: PasswordFieldProps) {
  const [isHidden, setHidden] = useState(true);
  return (
    <CorvaneFormInput
      {...input}
      hint="请输入密码"
      icon={<CorvaneLoginIcon asset={passwordIcon} />}
      trailing={
        <CorvaneIconButton
          size="large"
          iconWidget={<CorvaneLoginIcon asset={isHidden ? eyeOffIcon : eyeIcon} />}
          semanticLabel={isHidden ? '显示密码' : '隐藏密码'}
          onPressed={() => setHidden(!isHidden)}
          testId="passwordVisibilityButton"
        />
      }
      obscureText={isHidden}
      textInputAction="done"
      autofillHint="password"
      validator={(password) => (password.length < shortestPassword ? '请输入至少 8 位密码' : undefined)}
      validateOn="leave"
      forceErrorText={errorText}
      testId="passwordLoginPasswordField"
    />
  );
}
