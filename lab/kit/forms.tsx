import { useState } from 'react';
import { isChineseMainlandMobileNumber } from '#core/input/chinese-phone.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { chineseMainlandPhoneFormatter } from '#shared/ui/forms/chinese-mainland-phone-formatter.ts';
import { CorvaneCodeSlots } from '#shared/ui/forms/corvane-code-slots.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import type { ValidateOn } from '#shared/ui/forms/use-form-field.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

function SignInForm({ validateOn }: { validateOn: ValidateOn }) {
  const form = useCorvaneForm();
  const [outcome, tell] = useOutcome();
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  const [codeError, setCodeError] = useState<string>();

  const submit = () => {
    if (!form.validate()) return;
    tell(`${phone} ${code}`);
    setCodeError('验证码不正确，请重新输入');
  };

  return (
    <Sample name={`CorvaneFormInput, validated on ${validateOn}`} bare>
      <CorvaneForm form={form}>
        <CorvaneFormInput
          hint="请输入手机号"
          icon={<CorvaneIcon icon="phone" size={20} />}
          keyboardType="phone"
          textInputAction="next"
          autofillHint="telephoneNumber"
          formatters={[chineseMainlandPhoneFormatter]}
          value={phone}
          onChanged={setPhone}
          validateOn={validateOn}
          validator={(text) => (isChineseMainlandMobileNumber(text) ? undefined : '请输入正确的手机号码')}
        />
        <br />
        <CorvaneFormInput
          hint="请输入验证码"
          icon={<CorvaneIcon icon="lock" size={20} />}
          trailing={<CorvaneButton type="text" size="small" label="获取验证码" onPressed={() => {}} />}
          keyboardType="number"
          textInputAction="done"
          autofillHint="oneTimeCode"
          formatters={[digitsOnly]}
          maxLength={6}
          value={code}
          onChanged={(text) => {
            setCode(text);
            setCodeError(undefined);
          }}
          onSubmitted={submit}
          validateOn={validateOn}
          validator={(text) => (/^\d{6}$/.test(text) ? undefined : '请输入验证码')}
          forceErrorText={codeError}
        />
        <br />
        <CorvaneButton size="large" expand label="登录" onPressed={submit} />
        {outcome}
      </CorvaneForm>
    </Sample>
  );
}

function Forms() {
  return (
    <>
      <SignInForm validateOn="leave" />
      <SignInForm validateOn="submit" />
      <Sample name="CorvaneCodeSlots">
        <CorvaneCodeSlots code="12" activeIndex={2} semanticsLabel="服务码输入进度" />
        <CorvaneCodeSlots code="908172" semanticsLabel="服务码" />
      </Sample>
    </>
  );
}

export const formsSection: KitSection = { id: 'forms', title: '表单', Pieces: Forms };
