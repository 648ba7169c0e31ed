import {
  type AccountBindingProvider,
  type AccountBindings,
  accountBindingProviders,
} from '#api/account-bindings-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { accountBindingsProvider } from '../application/account-bindings.ts';
import { maskedPhone } from '../domain/masked-phone.ts';
import { openEmailBinding, openSocialBinding } from '../routes.ts';
import { CorvaneAccountBindingRow } from './corvane-account-binding-row.tsx';
import { openPhoneBinding } from './phone-binding-gate.ts';

/** By what the account is known: phone number, WeChat, Apple and e-mail address. */
export function AccountBindingsPage() {
  return (
    <CorvaneSettingsPage title="账号绑定">
      <Loaded from={accountBindingsProvider} failure="账号绑定信息加载失败">
        {(bindings) => <BindingRows bindings={bindings} />}
      </Loaded>
    </CorvaneSettingsPage>
  );
}

function BindingRows({ bindings }: { bindings: AccountBindings }) {
  const { phone, email, emailEnabled } = bindings;
  const route = useRoute();
  const providers = useProviders();
  const openPage = async (open: (navigator: Navigator) => Promise<unknown>) => {
    await open(route);
    providers.invalidate(accountBindingsProvider);
  };

  const number = phone?.trim();
  const socialRow = (kind: AccountBindingProvider) => {
    const { bound, enabled } = bindings[kind];
    const { label, wireValue } = accountBindingProviders[kind];
    const isOpen = !bound && enabled;
    return (
      <CorvaneAccountBindingRow
        kind={kind}
        title={label}
        value={bound || enabled ? undefined : '暂未开放'}
        action={isOpen ? '绑定' : undefined}
        onTap={isOpen ? () => void openPage((navigator) => openSocialBinding(navigator, kind)) : undefined}
        testId={`binding-${wireValue}`}
      />
    );
  };
  return (
    <CorvaneSurfaceCard>
      <CorvaneDividedRows indent={68}>
        <CorvaneAccountBindingRow
          kind="phone"
          title="手机号"
          value={number && maskedPhone(number, /^1\d{10}$/)}
          action={number ? '更换' : '绑定'}
          onTap={() => void openPage(openPhoneBinding)}
          testId="profilePhoneBindingEntry"
        />
        {socialRow('wechat')}
        {socialRow('apple')}
        <CorvaneAccountBindingRow
          kind="email"
          title="邮箱"
          value={email || (emailEnabled ? undefined : '暂未开放')}
          action={!email && emailEnabled ? '绑定' : undefined}
          onTap={!email && emailEnabled ? () => void openPage(openEmailBinding) : undefined}
          testId="binding-EMAIL"
        />
      </CorvaneDividedRows>
    </CorvaneSurfaceCard>
  );
}
