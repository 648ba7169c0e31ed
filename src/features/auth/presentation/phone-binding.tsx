import { useEffect } from 'react';
import { useBackGuard } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { focusUnlessTyping } from '#runtime/put-keyboard-away.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { type AuthError, authProvider } from '../application/auth-controller.ts';
import { nativeLoginProvider } from '../application/native-login-controller.ts';
import type { SocialLoginPhoneBindingRequired } from '../domain/auth-repository.ts';
import styles from './phone-binding.module.css';
import { showSignInFailure, showSignInNotices } from './sign-in-outcome.tsx';
import { SmsCodeFields, useSmsCodeForm } from './sms-code-form.tsx';
import { useCarrierLogin } from './use-native-login.ts';
import { useMethodRunner, useOfferedMethods } from './use-offered-methods.ts';

/** Replaces the greeting after a sign-in with WeChat. */
export function PhoneBindingIntro() {
  return (
    <header>
      <span className={styles.seal}>
        <CorvaneIcon icon="check" size={28} />
      </span>
      <p className={styles.verified}>微信身份已验证</p>
      <h1 className={styles.title}>完善账号信息</h1>
      <p className={styles.reason}>
        绑定手机号后，可接收订单变动和账号安全提醒。也可以暂时跳过，稍后再补充。
      </p>
    </header>
  );
}

interface PhoneBindingProps {
  binding: SocialLoginPhoneBindingRequired;
  phone: string;
  onPhoneChanged: (phone: string) => void;
  /** The person goes back, or the time for binding has run out: the ways to sign in are shown again. */
  onEnded: () => void;
}

/** Binds a phone number to a new sign-in with WeChat, or signs the person in without one. */
export function PhoneBinding({ binding, phone, onPhoneChanged, onEnded }: PhoneBindingProps) {
  const { bindingTicket } = binding;
  const providers = useProviders();
  const auth = providers.notifier(authProvider);
  const offered = useOfferedMethods();
  const { run, isBusy } = useMethodRunner();
  const isSigningIn = useValue(authProvider, (state) => state.isBusy);
  const isAskingCarrier = useValue(nativeLoginProvider, (method) => method === 'carrier');

  // The binding lies on the app's first page, where going back would leave the app.
  useBackGuard(() => {
    onEnded();
    return false;
  });

  const showFailure = (error: AuthError | undefined) => {
    if (error?.code === 'SOCIAL_LOGIN_BINDING_TICKET_INVALID') onEnded();
    showSignInFailure(providers, error);
  };
  const form = useSmsCodeForm({
    phone,
    onPhoneChanged,
    signIn: (phone, code) => auth.bindSocialLoginPhone(bindingTicket, code, phone),
    onSignedIn: () => showSignInNotices(auth),
    showFailure,
  });
  const { phoneField } = form;
  useEffect(() => phoneField.current?.focus(), [phoneField]);

  const bindCarrierNumber = useCarrierLogin({
    binding,
    showFailure: form.showAnyFailure,
    onOtherNumber: () => focusUnlessTyping(phoneField.current),
  });
  const enterWithoutPhone = async () => {
    if (auth.state.isBusy) return;
    const signedIn = await auth.continueWechatLoginWithoutPhone(bindingTicket);
    if (signedIn) showSignInNotices(auth);
    else form.showAnyFailure();
  };

  const canBind = offered.carrier || offered.sms;
  return (
    <>
      {offered.carrier && (
        <CorvaneButton
          size="large"
          expand
          icon="phone"
          label="本机号码一键绑定"
          loading={isAskingCarrier}
          onPressed={isBusy ? undefined : () => void run('carrier', bindCarrierNumber)}
          testId="quickLoginButton"
        />
      )}
      {offered.carrier && offered.sms && <p className={styles.or}>或使用其他手机号</p>}
      {offered.sms && <SmsCodeFields form={form} submitLabel="绑定手机号并进入" validateOn="submit" />}
      {!canBind && (
        <p className={styles.unavailable}>
          <CorvaneIcon icon="simCard" size={20} color="outline" />
          当前设备无法使用本机号码认证，仍可使用已验证的微信身份继续。
        </p>
      )}
      <div className={styles.without}>
        {canBind ? (
          <CorvanePressable
            className={styles.skip}
            onPressed={() => void enterWithoutPhone()}
            testId="continueWithoutPhoneButton"
          >
            {isSigningIn ? '正在进入…' : '暂不绑定，先进入'}
          </CorvanePressable>
        ) : (
          <CorvaneButton
            size="large"
            expand
            label="使用微信身份进入"
            loading={isSigningIn}
            onPressed={() => void enterWithoutPhone()}
            testId="continueWithoutPhoneButton"
          />
        )}
        <p className={styles.hint}>可先进入，稍后在账号设置中绑定手机号</p>
      </div>
    </>
  );
}
