import { useState } from 'react';
import eyeOffIcon from '#assets/auth/eye-off-outline.svg';
import eyeIcon from '#assets/auth/eye-outline.svg';
import { CorvaneLoginIcon } from '../account/corvane-login-icon.tsx';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvaneFormInput } from './corvane-form-input.tsx';
import type { TextControlProps } from './text-control.tsx';
import type { Validator } from './use-form-field.ts';

interface CorvanePasswordInputProps
  extends Pick<
    TextControlProps,
    'value' | 'onChanged' | 'onSubmitted' | 'hint' | 'textInputAction' | 'ref' | 'testId'
  > {
  /** The picture before the text. */
  icon: string;
  /** What the eye shows and hides: "密码". */
  name: string;
  autofillHint: 'password' | 'newPassword';
  validator: Validator<string>;
  forceErrorText?: string | undefined;
  visibilityTestId?: string;
}

/** A password is taken as it was typed, spaces included. It can be made visible. */
export function CorvanePasswordInput({ icon, name, visibilityTestId, ...input }: CorvanePasswordInputProps) {
  const [isHidden, setHidden] = useState(true);
  return (
    <CorvaneFormInput
      {...input}
      icon={<CorvaneLoginIcon asset={icon} />}
      trailing={
        <CorvaneIconButton
          size="large"
          iconWidget={<CorvaneLoginIcon asset={isHidden ? eyeOffIcon : eyeIcon} />}
          semanticLabel={`${isHidden ? '显示' : '隐藏'}${name}`}
          onPressed={() => setHidden(!isHidden)}
          testId={visibilityTestId}
        />
      }
      obscureText={isHidden}
      validateOn="leave"
    />
  );
}
