/*
 * Shows form controls, alone and joined in forms, with state held by the component that renders
 * them. In the sign-in and profile forms a form object from a hook is handed to the form element,
 * and buttons outside the fields call validate or reset on it. Validators return a message, or
 * undefined when the text is acceptable. The sign-in form is mounted with two validation moments
 * and the profile form in two directions, so the variants can be compared without sharing any
 * input. Controls without a change handler show fixed or disabled states.
 */
import { Fragment, useState } from 'react';
import passwordIcon from '#assets/auth/password-outline.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCheckbox } from '#shared/ui/forms/corvane-checkbox.tsx';
import { CorvaneCodeSlots } from '#shared/ui/forms/corvane-code-slots.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormCell } from '#shared/ui/forms/corvane-form-cell.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneInput } from '#shared/ui/forms/corvane-input.tsx';
import { CorvaneNumberStepper } from '#shared/ui/forms/corvane-number-stepper.tsx';
import { CorvanePasswordInput } from '#shared/ui/forms/corvane-password-input.tsx';
import { CorvanePhoneInput } from '#shared/ui/forms/corvane-phone-input.tsx';
import { CorvaneRate } from '#shared/ui/forms/corvane-rate.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneSlider } from '#shared/ui/forms/corvane-slider.tsx';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { bankCardNumberFormatter, digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import type { ValidateOn } from '#shared/ui/forms/use-form-field.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvanePickerField } from '#shared/ui/pickers/corvane-picker-field.tsx';
import { CorvanePickerFormField } from '#shared/ui/pickers/corvane-picker-form-field.tsx';
import { showCorvaneOptionPicker } from '#shared/ui/pickers/show-corvane-option-picker.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

/**
 * Both fields get the same validation moment, so one copy shows the behaviour on leaving a field
 * and the other on submitting.
 */
function SignInForm({ validateOn }: { validateOn: ValidateOn }) {
  const form = useCorvaneForm();
  const [outcome, show] = useOutcome();
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  // An error that the validator cannot find by looking at the text, kept apart from it and forced
  // onto the code field. Undefined means there is none.
  const [codeError, setCodeError] = useState<string>();

  // Reached from the button and from the keyboard's done key, so both follow the same path.
  // Invalid input stops at validate and leaves the outcome alone. Valid input is reported and then
  // answered with a wrong-code error in every case, which is how the forced error gets displayed
  // without a server.
  const submit = () => {
    if (!form.validate()) return;
    show(`${phone} ${code}`);
    setCodeError('验证码不正确，请重新输入');
  };

  // The maximum length bounds the code from above, and the validator supplies the lower bound:
  // "12345" can be typed but fails, "123456" passes. The validator's message asks for a code,
  // while the forced one says the code is wrong, so the two causes can be told apart.
  return (
    <Sample name={`CorvaneFormInput, validated on ${validateOn}`} bare>
      <CorvaneForm form={form}>
        <CorvanePhoneInput value={phone} onChanged={setPhone} validateOn={validateOn} />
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
            // The validator knows nothing of the forced error, so it has to be cleared by hand.
            // Without this the message about the old code would remain while a new one is typed.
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

/**
 * Stands alone, outside any form element, so no validate call from this module reaches it. Seven
 * characters give the message and eight pass; spaces count, because the text is not trimmed.
 */
function PasswordInput() {
  const [password, setPassword] = useState('');
  return (
    <Sample name="CorvanePasswordInput" bare>
      <CorvanePasswordInput
        icon={passwordIcon}
        name="密码"
        hint="请输入新密码"
        autofillHint="newPassword"
        value={password}
        onChanged={setPassword}
        validator={(text) => (text.length < 8 ? '请输入至少 8 位密码' : undefined)}
      />
    </Sample>
  );
}

/**
 * The direction goes to the form element and into the sample's name. Everything else is the same
 * in both copies, so a difference between them comes from the layout.
 */
function ProfileForm({ direction }: { direction: 'horizontal' | 'vertical' }) {
  const route = useRoute();
  const form = useCorvaneForm();
  const [name, setName] = useState('');
  // Years stay a string, like the other fields, so an empty field remains distinct from 0, which
  // the hint offers as a real answer.
  const [years, setYears] = useState('');
  const [card, setCard] = useState('');
  const [gender, setGender] = useState('');
  const [remark, setRemark] = useState('');

  // Label and value are the same word, so the stored value can be displayed in the row as it is.
  // The picker receives the current choice; the initial empty string matches neither option. An
  // empty result leaves the earlier choice in place instead of erasing it.
  const pickGender = async () => {
    const options = ['女', '男'].map((label) => ({ label, value: label }));
    const chosen = await showCorvaneOptionPicker(route, { title: '选择性别', options, value: gender });
    if (chosen) setGender(chosen);
  };

  // The nickname is trimmed before its length is tested, so "a" followed by spaces fails although
  // the field accepts up to 5 characters. The years pattern takes 0 to 59 through its first branch
  // and 60 through the second: "7", "05" and "60" pass, "61" and an empty field do not. The card
  // number has no validator and may stay empty, as may the remark, which is refused only when it
  // contains the word for telephone. Saving ignores the result of validate; its visible effect is
  // the messages.
  return (
    <Sample name={`CorvaneForm with its rows, ${direction}`} bare>
      <CorvaneSurfaceCard>
        <CorvaneForm form={form} direction={direction}>
          <CorvaneFormInputCell
            label="昵称"
            hint="例如：瑶瑶养生"
            required
            textInputAction="next"
            maxLength={5}
            value={name}
            onChanged={setName}
            validator={(text) => (text.trim().length < 2 ? '请至少填写 2 个字' : undefined)}
          />
          <CorvaneFormInputCell
            label="从业经验"
            hint="没有经验填 0"
            suffixText="年"
            required
            keyboardType="number"
            formatters={[digitsOnly]}
            value={years}
            onChanged={setYears}
            validator={(text) => (/^([0-5]?\d|60)$/.test(text) ? undefined : '请输入 0–60')}
          />
          <CorvaneFormInputCell
            label="银行卡号"
            hint="请输入银行卡号"
            keyboardType="number"
            formatters={[bankCardNumberFormatter]}
            value={card}
            onChanged={setCard}
          />
          <CorvanePickerFormField
            label="性别"
            placeholder="请选择性别"
            value={gender}
            onChanged={setGender}
            onTap={pickGender}
            validator={(text) =>
              text ? undefined : '请选择性别。信息一经提交就不能再修改，请仔细核对之后再选择'
            }
          />
          <CorvanePickerField
            label="服务城市"
            placeholder="请选择"
            value="杭州市"
            enabled={false}
            onTap={() => {}}
          />
          <CorvaneFormCell label="称呼">
            <CorvaneText>先生</CorvaneText>
          </CorvaneFormCell>
          <div style={{ padding: 16 }}>
            <CorvaneTextarea
              hint="请填写您的要求"
              maxLength={20}
              minLines={2}
              maxLines={4}
              value={remark}
              onChanged={setRemark}
              validator={(text) => (text.includes('电话') ? '请不要填写联系方式' : undefined)}
            />
          </div>
        </CorvaneForm>
      </CorvaneSurfaceCard>
      <CorvaneButton label="保存" onPressed={() => form.validate()} />
      <CorvaneButton type="text" label="重置" onPressed={() => form.reset()} />
    </Sample>
  );
}

function FreeInputs() {
  // Bound to two of the inputs, so typing in the labelled one also changes the bare one, and the
  // same text can be seen in both looks.
  const [amount, setAmount] = useState('');
  const [comment, setComment] = useState('');
  // The switch and the checkbox share this value, so toggling one moves the other. Their fixed
  // counterparts read it too but pass no change handler.
  const [isOn, setOn] = useState(true);
  // Starts on a half, while the read-only rating gets 3.4, a value between halves, so both kinds
  // of fraction are on display.
  const [rating, setRating] = useState(3.5);
  const [count, setCount] = useState(1);
  // Submitting the plain input empties it, as a comment box does after sending; the text is not
  // kept. The selection indicators run through the four combinations of selected and enabled at
  // two sizes, and the explicit Fragment is there because the short syntax cannot carry a key. The
  // stepper starts at its minimum of 1, so the lower bound is visible at once.
  return (
    <>
      <Sample
        name="CorvaneInput: with a label and a prefix, as it is, disabled, growing without a border"
        bare
      >
        <div style={{ display: 'grid', gap: 16 }}>
          <CorvaneInput
            label="提现金额"
            hint="最低 1.00 元"
            prefix="¥ "
            keyboardType="decimal"
            helper="最高可申请 328.00 元"
            backgroundColor="surface"
            value={amount}
            onChanged={setAmount}
          />
          <CorvaneInput hint="请输入" value={amount} onChanged={setAmount} />
          <CorvaneInput value="不能修改" enabled={false} />
          <CorvaneInput
            look="plain"
            hint="写下评论"
            maxLines={4}
            textInputAction="send"
            value={comment}
            onChanged={setComment}
            onSubmitted={() => setComment('')}
          />
        </div>
      </Sample>
      <Sample name="CorvaneSwitch, CorvaneCheckbox, CorvaneSelectionIndicator" bare>
        <CorvaneSwitch title="新消息提醒" subtitle="收到消息时播放提示音" value={isOn} onChanged={setOn} />
        <CorvaneSwitch title="不能更改" value={isOn} />
        <CorvaneCheckbox semanticLabel="匿名评价" value={isOn} onChanged={setOn} />
        <CorvaneCheckbox semanticLabel="不能更改" value={isOn} />
        {[20, 18].map((size) => (
          <Fragment key={size}>
            <CorvaneSelectionIndicator selected size={size} />
            <CorvaneSelectionIndicator selected={false} size={size} />
            <CorvaneSelectionIndicator selected enabled={false} size={size} />
            <CorvaneSelectionIndicator selected={false} enabled={false} size={size} />
          </Fragment>
        ))}
      </Sample>
      <Sample name="CorvaneRate: to choose, to read">
        <CorvaneRate value={rating} onChanged={setRating} />
        <CorvaneRate value={3.4} />
      </Sample>
      <Sample name="CorvaneNumberStepper from 1 to 3">
        <CorvaneNumberStepper value={count} min={1} max={3} onChanged={setCount} />
      </Sample>
    </>
  );
}

function Sliders() {
  // The tuple type fixes the number of ages at two, youngest first, so the slider's change handler
  // must deliver a pair. The start of 27 to 36 lies well inside the limits of 18 and 60, leaving
  // both ends free to move.
  const [[youngest, oldest], setAges] = useState<readonly [number, number]>([27, 36]);
  // Starts at the slider's maximum, so the end position is what one sees first.
  const [distance, setDistance] = useState(50);
  // The values are an array even for a single thumb, which is why the distance is wrapped on the
  // way in and destructured on the way out. There is one semantic label per value, in the same
  // order. The text function formats a bare number, 27 becoming "27岁". The last slider has neither
  // a change handler nor a text function.
  return (
    <Sample name="CorvaneSlider: a range, a value, disabled" bare>
      <div style={{ padding: '32px 16px 8px', background: '#fff' }}>
        <CorvaneSlider
          values={[youngest, oldest]}
          min={18}
          max={60}
          valueText={(age) => `${age}岁`}
          semanticLabels={['最小年龄', '最大年龄']}
          onChanged={setAges}
          testId="ages"
        />
        <CorvaneSlider
          values={[distance]}
          min={1}
          max={50}
          valueText={(km) => `${km}千米内`}
          semanticLabels={['上门距离']}
          onChanged={([km]) => setDistance(km)}
        />
        <CorvaneSlider values={[20]} min={1} max={50} semanticLabels={['上门距离']} />
      </div>
    </Sample>
  );
}

/**
 * The slot index counts from zero: with the code "12", slots 0 and 1 are filled and index 2 marks
 * the next one to type. The full six-digit code is given no active index.
 */
function Forms() {
  return (
    <>
      <SignInForm validateOn="leave" />
      <SignInForm validateOn="submit" />
      <PasswordInput />
      <ProfileForm direction="horizontal" />
      <ProfileForm direction="vertical" />
      <FreeInputs />
      <Sliders />
      <Sample name="CorvaneCodeSlots">
        <CorvaneCodeSlots code="12" activeIndex={2} semanticsLabel="服务码输入进度" />
        <CorvaneCodeSlots code="908172" semanticsLabel="服务码" />
      </Sample>
    </>
  );
}

export const formsSection: KitSection = { id: 'forms', title: '表单', Pieces: Forms };
