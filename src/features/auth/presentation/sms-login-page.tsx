import { useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';
import { AuthAgreementControl } from './auth-agreement.tsx';
import { LoginBrandHeader, SignInPage } from './sign-in-page.tsx';
import { SmsCodeFields, useSmsCodeForm } from './sms-code-form.tsx';

/** Signs in with a code sent to the phone. Closes with true when the person is signed in. */
export function SmsLoginPage() {
  const auth = useProviders().notifier(authProvider);
  const route = useRoute<boolean>();
  const [phone, setPhone] = useState('');
  const form = useSmsCodeForm({
    phone,
    onPhoneChanged: setPhone,
    signIn: (phone, code) => auth.login(phone, code),
    onSignedIn: () => route.close(true),
    showFailure: (error) => CorvaneToast.error(error?.message ?? '操作失败，请稍后重试'),
  });
  return (
    <SignInPage>
      <LoginBrandHeader />
      <SmsCodeFields form={form} submitLabel="登录" validateOn="leave" />
      <AuthAgreementControl />
    </SignInPage>
  );
}
