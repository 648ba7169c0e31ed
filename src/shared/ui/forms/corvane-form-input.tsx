import { InputFrame, type InputFrameProps } from './input-frame.tsx';
import { TextControl, type TextControlProps } from './text-control.tsx';
import { type FormFieldRules, useFormField } from './use-form-field.ts';

interface CorvaneFormInputProps
  extends TextControlProps,
    FormFieldRules<string>,
    Omit<InputFrameProps, 'label' | 'prefix' | 'helper'> {}

/**
 * A single line of text with a message beneath it when it isn't right:
 *
 * ```tsx
 * <CorvaneFormInput
 *   hint="请输入手机号"
 *   icon={<PhoneIcon />}
 *   keyboardType="phone"
 *   formatters={[chineseMainlandPhoneFormatter]}
 *   value={phone}
 *   onChanged={setPhone}
 *   validator={phoneError}
 *   validateOn="leave"
 * />
 * ```
 */
export function CorvaneFormInput({
  look = 'filled',
  icon,
  trailing,
  backgroundColor,
  className,
  validator,
  validateOn,
  forceErrorText,
  ...control
}: CorvaneFormInputProps) {
  const { value, onChanged } = control;
  const field = useFormField({ value, onChanged, validator, validateOn, forceErrorText });
  return (
    <InputFrame
      look={look}
      icon={icon}
      trailing={trailing}
      backgroundColor={backgroundColor}
      className={className}
      hasText={value !== ''}
      errorText={field.errorText}
    >
      <TextControl
        {...control}
        isInvalid={field.errorText !== undefined}
        onBlur={field.leave}
        onChanged={field.change}
      />
    </InputFrame>
  );
}
