import type { Ref } from 'react';
import phoneIcon from '#assets/auth/phone-outline.svg';
import { isChineseMainlandMobileNumber } from '#core/input/number-rules.ts';
import { CorvaneLoginIcon } from '#shared/ui/account/corvane-login-icon.tsx';
import { chineseMainlandPhoneFormatter } from '#shared/ui/forms/chinese-mainland-phone-formatter.ts';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import type { ValidateOn } from '#shared/ui/forms/use-form-field.ts';

interface PhoneFieldProps {
  value: string;
  onChanged: (phone: string) => void;
  validateOn?: ValidateOn | undefined;
  errorText?: string | undefined;
  ref?: Ref<HTMLElement>;
  testId: string;
}

/** The error text for a phone number that a code can't be sent to. */
export const phoneError = (phone: string) =>
  isChineseMainlandMobileNumber(phone) ? undefined : '请输入正确的手机号码';

export function PhoneField({ validateOn = 'leave', errorText, ...input }: PhoneFieldProps) {
  return (
    <CorvaneFormInput
      {...input}
      hint="请输入手机号"
      icon={<CorvaneLoginIcon asset={phoneIcon} />}
      keyboardType="phone"
      textInputAction="next"
      autofillHint="telephoneNumber"
      formatters={[chineseMainlandPhoneFormatter]}
      validator={phoneError}
      validateOn={validateOn}
      forceErrorText={errorText}
    />
  );
}
