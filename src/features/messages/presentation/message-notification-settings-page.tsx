/*
 * Shows whether the system lets the app notify, and offers the step that fits: asking for
 * permission or opening the system's settings. The status comes from one async provider, which is
 * invalidated when the app resumes, after a permission request and by the retry button. The
 * section for the system draws a spinner, a fallback card or the status rows from that provider's
 * state. Failures of the two actions end in a toast and leave the section as it is.
 */
import { appPermissionsProvider, type PermissionStatus } from '#core/permissions/app-permissions.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { asyncProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { ChatMessageSoundSettingsGroup } from './chat-message-sound-settings-group.tsx';
import styles from './message-notification-settings-page.module.css';

/** Read again when the person comes back: they may have been to the system's settings. */
const notificationAuthorizationProvider = asyncProvider(
  'notificationAuthorization',
  (ref) => {
    // What listen returns goes to onDispose, which ties the listener to the life of this provider.
    // Without that, listeners could pile up as the status is read again. States other than resumed
    // are ignored.
    ref.onDispose(lifecycle.listen((state) => state === 'resumed' && ref.invalidateSelf()));
    // Read and not watched, because a new status is only expected after an invalidation.
    return ref.read(appPermissionsProvider).status('notifications');
  },
  { retry: false },
);

/** What the phone does when something has arrived: outside of the app, and within. */
export function MessageNotificationSettingsPage() {
  return (
    <CorvaneSettingsPage title="消息通知">
      <SystemSection />
      <ChatMessageSoundSettingsGroup />
      <CorvaneText as="p" variant="secondary" className={styles.note}>
        提示音与振动仅在 App 使用期间生效，只提醒新收到的消息。退出 App 后的通知声音与角标由手机系统设置控制。
      </CorvaneText>
    </CorvaneSettingsPage>
  );
}

/**
 * The Record type makes the compiler demand a text for each status, so a status added later can't
 * end up as an empty subtitle unnoticed.
 */
const labels: Record<PermissionStatus, string> = {
  granted: '通知已开启',
  askable: '通知未设置',
  denied: '通知已关闭',
};

function SystemSection() {
  const providers = useProviders();
  const authorization = useValue(notificationAuthorizationProvider);
  const permissions = providers.read(appPermissionsProvider);
  // Shared by the fallback card, the settings row and the inline button, so they all report a
  // failure with the same toast.
  const openSettings = useAction(
    () => permissions.openNotificationSettings(),
    () => CorvaneToast.info('无法打开系统设置，请稍后重试'),
  );
  // The request has to finish before the status is invalidated, or the old answer could be read
  // again. If the request throws, the invalidation is skipped and the toast shows instead.
  const ask = useAction(
    async () => {
      await permissions.notifications();
      providers.invalidate(notificationAuthorizationProvider);
    },
    () => CorvaneToast.info('无法申请通知权限，请前往系统设置开启'),
  );

  const status = authorization.value;
  // The spinner needs both conditions. A reread that still holds the earlier status keeps the rows
  // on screen, so coming back to the app doesn't make them flicker.
  if (status === undefined && authorization.loading) {
    return (
      <CorvaneSurfaceCard className={styles.loading}>
        <CorvaneProgress />
      </CorvaneSurfaceCard>
    );
  }
  // Once loading has ended, an error outweighs an older status, because that status may no longer
  // be true. During a retry with an older status at hand, the rows come back until the result is
  // known. Past this point the status is defined, which the lookup in the labels relies on.
  if (status === undefined || (authorization.hasError && !authorization.loading)) {
    return (
      <CorvaneSurfaceCard className={styles.unknown}>
        <CorvaneIcon icon="bell" size={40} color="onSurfaceVariant" />
        <CorvaneText as="h2" variant="itemTitle">
          无法读取系统通知状态
        </CorvaneText>
        <CorvaneText as="p" variant="secondary">
          请稍后重试，或直接前往系统设置确认。
        </CorvaneText>
        <div className={styles.actions}>
          <CorvaneButton
            type="text"
            label="重试"
            onPressed={() => providers.invalidate(notificationAuthorizationProvider)}
            testId="notificationStatusRetry"
          />
          <CorvaneButton
            type="text"
            label="前往系统设置"
            onPressed={openSettings.run}
            testId="notificationStatusFallbackSettings"
          />
        </div>
      </CorvaneSurfaceCard>
    );
  }
  // Only an undecided status leads to the permission request. For granted and denied the button
  // opens the system's settings, and its label, colour and test id change along with it.
  const isUndecided = status === 'askable';
  return (
    <CorvaneSettingsGroup>
      <CorvaneSettingsRow
        title="系统通知"
        subtitle={labels[status]}
        icon="bell"
        tone="orange"
        trailing={
          <CorvaneButton
            type="text"
            size="small"
            label={isUndecided ? '去开启' : '去设置'}
            semanticLabel={isUndecided ? '申请通知权限' : '前往系统通知设置'}
            foregroundColor={isUndecided ? 'onSurface' : 'onSurfaceVariant'}
            leading={<CorvaneDisclosureArrow size={20} />}
            iconAlignment="end"
            iconGap={0}
            className={styles.open}
            onPressed={isUndecided ? ask.run : openSettings.run}
            testId={isUndecided ? 'requestNotificationPermission' : 'openNotificationSettingsInline'}
          />
        }
        testId="notificationAuthorizationStatus"
      />
      <CorvaneSettingsRow
        title="前往系统通知设置"
        icon="appSettings"
        tone="purple"
        onTap={openSettings.run}
        testId="openSystemNotificationSettings"
      />
    </CorvaneSettingsGroup>
  );
}
