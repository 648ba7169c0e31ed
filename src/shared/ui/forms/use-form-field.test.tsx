// @vitest-environment happy-dom
import { act, useState } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CorvaneForm } from './corvane-form.tsx';
import { CorvaneFormHandle } from './use-corvane-form.ts';
import { useFormField, type ValidateOn } from './use-form-field.ts';

let root: Root;
let form: CorvaneFormHandle;
let field: ReturnType<typeof useFormField<string>> & { value: string; refuse: (text?: string) => void };

beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  root = createRoot(document.createElement('div'));
  form = new CorvaneFormHandle();
});
afterEach(() => act(() => root.unmount()));

const fourDigits = (text: string) => (/^\d{4}$/.test(text) ? undefined : '请输入四位数字');

function Code({ validateOn }: { validateOn: ValidateOn }) {
  const [value, setValue] = useState('');
  const [refusal, refuse] = useState<string>();
  const rules = { validator: fourDigits, validateOn, forceErrorText: refusal };
  field = { ...useFormField({ value, onChanged: setValue, ...rules }), value, refuse };
  return null;
}

const open = (validateOn: ValidateOn) =>
  act(() =>
    root.render(
      <CorvaneForm form={form}>
        <Code validateOn={validateOn} />
      </CorvaneForm>,
    ),
  );

/** Does one thing after the other and notes after which of them the message shows. */
const messageAfter = (...steps: string[]) =>
  steps.filter((step) => {
    act(() => {
      if (step === 'leave') field.leave();
      else if (step === 'submit') form.validate();
      else field.change(step);
    });
    return field.errorText !== undefined;
  });

test('a changed field shows its message at once', () => {
  open('change');
  expect(messageAfter('leave', '12', '1234', '')).toEqual(['12', '']);
});

test('a field that waits until it is left lets an empty one alone at first', () => {
  open('leave');
  expect(messageAfter('leave', '12', '1234', 'leave', '123', '')).toEqual([]);
  expect(messageAfter('12', 'leave', '1234')).toEqual(['leave']);
  expect(messageAfter('', 'submit')).toEqual(['submit']);
  expect(messageAfter('1234', 'leave', '', 'leave')).toEqual(['leave']);
});

test('a field that waits for the form follows every change from then on', () => {
  open('submit');
  expect(messageAfter('12', 'leave', 'submit', '1234', '1')).toEqual(['submit', '1']);
});

test('a message from elsewhere keeps the form from being valid, and a reset begins anew', () => {
  open('change');
  messageAfter('1234');
  act(() => field.refuse('验证码已过期'));
  expect(field.errorText).toBe('验证码已过期');
  act(() => expect(form.validate()).toBe(false));
  act(() => field.refuse());
  act(() => expect(form.validate()).toBe(true));
  act(() => form.reset());
  expect([field.value, field.errorText]).toEqual(['', undefined]);
});
