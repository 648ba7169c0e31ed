import phoneIcon from '#assets/auth/phone-outline.svg';
import { isChineseMainlandMobileNumber } from '#core/input/number-rules.ts';
import { CorvaneLoginIcon } from '../account/corvane-login-icon.tsx';
import { CorvaneFormInput } from './corvane-form-input.tsx';
import { chineseMainlandPhoneFormatter } from './input-formatter.ts';
import type { TextControlProps } from './text-control.tsx';
import type { ValidateOn } from './use-form-field.ts';

interface CorvanePhoneInputProps
  extends Pick<TextControlProps, 'value' | 'onChanged' | 'hint' | 'enabled' | 'ref' | 'testId'> {
  validateOn?: ValidateOn | undefined;
  forceErrorText?: string | undefined;
}

/** The error text for a phone number that a code can't be sent to. */
export const phoneError = (phone: string) =>
  isChineseMainlandMobileNumber(phone) ? undefined : '请输入正确的手机号码';

/** A mobile number that a code will be sent to, or that somebody signs in with. */
export const CorvanePhoneInput = ({
  hint = '请输入手机号',
  validateOn = 'leave',
  ...input
}: CorvanePhoneInputProps) => (
  <CorvaneFormInput
    {...input}
    hint={hint}
    icon={<CorvaneLoginIcon asset={phoneIcon} />}
    keyboardType="phone"
    textInputAction="next"
    autofillHint="telephoneNumber"
    formatters={[chineseMainlandPhoneFormatter]}
    validator={phoneError}
    validateOn={validateOn}
  />
);
