/*
 * Binds a phone number, in one step for an account without one and in two for a change: first the
 * old number is verified, then the new one bound. The profile decides which path is taken, and
 * that choice is fixed when the steps first appear. One controller spans both steps, and the
 * ticket in its state is what moves the page from the old number to the new. The step component is
 * shared and gets its wording from a table.
 */
import { type ReactNode, useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { type NotifierProvider, notifier, useProviders, useValue } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneInlineFormError } from '#shared/ui/forms/corvane-inline-form-error.tsx';
import { CorvanePhoneInput } from '#shared/ui/forms/corvane-phone-input.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { accountProfileProvider } from '../application/account-profile.ts';
import {
  phoneMayBeUnbound,
  VerificationBindingController,
} from '../application/verification-binding-controller.ts';
import styles from './account-form.module.css';
import { VerificationCodeField } from './verification-code-field.tsx';

/** Binds a first phone number, or another one in two steps. */
export function BindPhonePage() {
  // Needed for the retry, which resets the profile so that it loads again.
  const providers = useProviders();
  return useValue(accountProfileProvider).match({
    // Turns an empty or null number into undefined, because the steps below decide between a first
    // binding and a change by comparing with undefined. An '' let through would ask for a code
    // from a number that doesn't exist.
    value: ({ phone }) => <BindPhoneSteps phone={phone || undefined} />,
    error: (error) => (
      <Frame title="绑定手机号">
        <CorvaneFetchErrorState
          error={error}
          title="资料加载失败"
          onRetry={() => providers.reset(accountProfileProvider)}
        />
      </Frame>
    ),
    loading: () => (
      <Frame title="绑定手机号">
        <CorvaneProgress />
      </Frame>
    ),
  });
}

/**
 * The common shell, so that loading, failure and the form sit in the same page.
 */
const Frame = ({ title, children }: { title: string; children: ReactNode }) => (
  <CorvanePage appBar={<CorvaneAppBar title={title} />} backgroundColor="surface" className={styles.page}>
    {children}
  </CorvanePage>
);

/**
 * Wording by step. An empty heading or note isn't rendered at all. The current step has no hint
 * because it shows the known number instead of an input, and no outcome because it leads to the
 * next step instead of ending the flow.
 */
const steps = {
  first: { heading: '', hint: '请输入手机号', submit: '验证并绑定', note: '', outcome: '手机号绑定成功' },
  current: {
    heading: '验证原手机号',
    hint: '',
    submit: '验证并继续',
    note: '原手机号无法接收验证码？请联系客服核验账号身份。',
    outcome: '',
  },
  new: {
    heading: '绑定新手机号',
    hint: '请输入新手机号',
    submit: '确认换绑',
    note: '换绑后请使用新手机号登录，其他设备上的登录将退出。',
    outcome: '手机号换绑成功',
  },
} as const;

/**
 * Chooses the step and owns the controller that outlives it.
 */
function BindPhoneSteps({ phone }: { phone: string | undefined }) {
  // The number that is bound here arrives while the page still closes, and mustn't begin a change of it.
  const [isChange] = useState(phone !== undefined);
  // Kept in state so that both steps talk to the same controller; its mode comes from the fixed
  // choice above and so doesn't change midway either.
  const [provider] = useState(() =>
    notifier('phoneBinding', () => new VerificationBindingController(isChange ? 'newPhone' : 'firstPhone')),
  );
  // Selects only whether there is a ticket, not the ticket itself.
  const hasTicket = useValue(provider, ({ ticket }) => ticket !== undefined);
  // With a number bound, the step is 'current' until a ticket appears and 'new' from then on.
  // Should the ticket go away, the page falls back to verifying the old number.
  const changeStep = hasTicket ? 'new' : 'current';
  // A first binding ignores the ticket and stays on 'first' throughout.
  const step = isChange ? changeStep : 'first';
  return (
    <Frame title={isChange ? '更换绑定手机号' : '绑定手机号'}>
      {/* Each step begins with empty fields. */}
      <BindPhoneStep key={step} provider={provider} step={step} currentPhone={phone} />
    </Frame>
  );
}

/** The form itself says why something failed. */
const shownInForm = () => {};

interface BindPhoneStepProps {
  /**
   * Belongs to the parent, so the busy flag, countdown and error aren't reset when a step is
   * replaced.
   */
  provider: NotifierProvider<VerificationBindingController>;
  step: keyof typeof steps;
  /**
   * Read in the 'current' step only, to tell where the code goes.
   */
  currentPhone: string | undefined;
}

/**
 * One form for the three steps. The parent keys it by step, so the number, the code and the form
 * state start anew when the step changes, while the controller carries on.
 */
function BindPhoneStep({ provider, step, currentPhone }: BindPhoneStepProps) {
  const { heading, hint, submit: submitLabel, note, outcome } = steps[step];
  const binding = useProviders().notifier(provider);
  const { busy, seconds, error } = useValue(provider);
  const route = useRoute();
  const form = useCorvaneForm();
  // Stays '' in the 'current' step, which has no input for it. Sending and submitting then pass
  // '', so the controller has to know the old number without help from here.
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');

  // A falsy result from send is handed on as it is and brings no success message.
  const sending = useAction(
    async () => (await binding.send(phone)) && { success: '验证码已发送' },
    shownInForm,
  );
  const submission = useAction(
    async () => {
      putKeyboardAway();
      // Nothing is submitted until the fields shown in this step are valid.
      if (!form.validate()) return;
      const result = await binding.submit(phone, code);
      // Anything but 'bound' keeps the page open, as after the old number was verified, when the
      // ticket brings up the next step. The outcome text is shown only if this call really closed
      // the page.
      if (result === 'bound' && route.close()) CorvaneToast.success(outcome);
    },
    shownInForm,
    { tellsElsewhere: phoneMayBeUnbound },
  );

  return (
    <CorvaneForm form={form} className={styles.form}>
      {heading && (
        <h2 className={styles.heading}>
          <FitWidth>{heading}</FitWidth>
        </h2>
      )}
      {step === 'current' ? (
        <p className={styles.sentTo}>验证码将发送至 {currentPhone}</p>
      ) : (
        <CorvanePhoneInput
          hint={hint}
          value={phone}
          onChanged={setPhone}
          enabled={!busy && seconds === 0}
          testId="bindPhoneField"
        />
      )}
      <VerificationCodeField
        code={code}
        onChanged={setCode}
        onSubmitted={() => void submission.run()}
        readOnly={busy}
        seconds={seconds}
        onSend={busy ? undefined : () => void sending.run()}
        testId={step === 'current' ? 'currentPhoneCodeField' : 'newPhoneCodeField'}
        sendTestId="bindPhoneSendCodeButton"
      />
      {error && <CorvaneInlineFormError message={error} className={styles.error} />}
      <CorvaneButton
        size="large"
        expand
        label={submitLabel}
        loading={busy}
        onPressed={() => void submission.run()}
        className={styles.submit}
        testId="bindPhoneSubmitButton"
      />
      {note && <p className={styles.note}>{note}</p>}
    </CorvaneForm>
  );
}
