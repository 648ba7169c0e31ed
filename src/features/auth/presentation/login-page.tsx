import { useState } from 'react';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInput } from '#shared/ui/forms/corvane-form-input.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { authProvider } from '../application/auth-controller.ts';

export function LoginPage() {
  const auth = useContainer().notifier(authProvider);
  const isBusy = useValue(authProvider, (state) => state.isBusy);
  const [phone, setPhone] = useState('');
  const [password, setPassword] = useState('');
  const signIn = async () => {
    if (await auth.loginWithPassword(phone, password)) return;
    CorvaneToast.error(auth.takeError()?.message ?? '登录失败，请稍后重试');
  };
  return (
    <CorvanePage backgroundColor="surface">
      <CorvaneForm>
        <CorvaneFormInput hint="请输入手机号" keyboardType="phone" value={phone} onChanged={setPhone} />
        <CorvaneFormInput hint="请输入密码" obscureText value={password} onChanged={setPassword} />
        <CorvaneButton expand label="登录" loading={isBusy} onPressed={() => void signIn()} />
      </CorvaneForm>
    </CorvanePage>
  );
}
