/*
 * Lays out the settings as two groups of rows with the sign-out card below them. Each row written
 * here opens its page through the route of this page, while the version row and the sign-out card
 * bring their own behaviour. Nothing is loaded or stored here. The mode changes neither the rows
 * nor where they lead; it only goes into test ids, to tell the customers' page from the
 * technicians'.
 */
import { openBlockedAccounts } from '#features/account-blocks/routes.ts';
import { AppVersionSettingsRow } from '#features/app-version/views.ts';
import { openLegalDocuments } from '#features/legal/routes.ts';
import { openMessageNotificationSettings } from '#features/messages/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import { openAccountSecurity, openSystemPermissions } from '../routes.ts';
import { SignOutCard } from './sign-out-card.tsx';

/** The settings, which customers and technicians share. */
export function SettingsPage({ mode }: { mode: AppMode }) {
  // Handed to each opener below, so the pages open from this route. With the mode `customer`, the
  // ids made from it are `customerBlockedAccounts` and `customerLogoutButton`; tests that look for
  // them depend on the spelling of the mode.
  const route = useRoute();
  return (
    <CorvaneSettingsPage title="系统设置">
      <CorvaneSettingsGroup>
        <CorvaneSettingsRow
          title="消息通知"
          icon="bell"
          iconFilled
          onTap={() => void openMessageNotificationSettings(route)}
          testId="messageNotificationSettingsEntry"
        />
      </CorvaneSettingsGroup>
      <CorvaneSettingsGroup>
        <CorvaneSettingsRow
          title="系统权限"
          icon="appSettings"
          iconFilled
          tone="purple"
          onTap={() => void openSystemPermissions(route)}
        />
        <CorvaneSettingsRow
          title="协议与隐私"
          icon="privacy"
          iconFilled
          tone="teal"
          onTap={() => void openLegalDocuments(route)}
        />
        <AppVersionSettingsRow />
        <CorvaneSettingsRow
          title="黑名单"
          icon="block"
          iconFilled
          tone="gray"
          onTap={() => void openBlockedAccounts(route)}
          testId={`${mode}BlockedAccounts`}
        />
        <CorvaneSettingsRow
          title="账号与安全"
          icon="lock"
          onTap={() => void openAccountSecurity(route)}
          testId="accountSecurityEntry"
        />
      </CorvaneSettingsGroup>
      <SignOutCard testId={`${mode}LogoutButton`} />
    </CorvaneSettingsPage>
  );
}
