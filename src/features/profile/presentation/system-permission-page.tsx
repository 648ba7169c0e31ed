/*
 * Shows the state of four system permissions and lets a tap change one. The states come from one
 * provider; a tap passes the permission and its shown state to the service, and afterwards the
 * provider is invalidated so that the rows show the new state. An error, loading and the rows
 * exclude each other.
 */
import { clsx } from 'clsx';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import type { CorvaneSettingsIconTone } from '#shared/ui/cells/corvane-settings-icon.tsx';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { Color } from '#shared/ui/theme/color.ts';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  type SystemPermission,
  type SystemPermissionStatus,
  systemPermissionServiceProvider,
  systemPermissionStatusesProvider,
} from '../application/system-permission-service.ts';
import styles from './settings-pages.module.css';

/**
 * What a row shows apart from its state, which is looked up by `permission` when the row is drawn.
 */
interface PermissionItem {
  readonly permission: SystemPermission;
  readonly icon: IconName;
  readonly tone: CorvaneSettingsIconTone;
  readonly title: string;
  readonly description: string;
}

/**
 * The order here is the order on the page. Each permission may appear only once, as it serves as
 * the React key and as part of the test id.
 */
const items: readonly PermissionItem[] = [
  {
    permission: 'location',
    icon: 'location',
    tone: 'blue',
    title: '位置权限',
    description: '定位服务地址、查找附近技师和计算服务距离',
  },
  {
    permission: 'notifications',
    icon: 'bell',
    tone: 'orange',
    title: '通知',
    description: '接收订单、聊天、售后和平台消息提醒',
  },
  {
    permission: 'camera',
    icon: 'camera',
    tone: 'blue',
    title: '相机',
    description: '拍摄身份证、健康证和本人认证照片',
  },
  {
    permission: 'photos',
    icon: 'images',
    tone: 'teal',
    title: '照片',
    description: '从相册选择身份与资质认证材料',
  },
];

/**
 * The `Record` type demands an entry for each status, so a new one without a text fails the type
 * check instead of breaking a row.
 */
const statusTexts: Readonly<Record<SystemPermissionStatus, { text: string; color: Color }>> = {
  serviceDisabled: { text: '定位未开启', color: 'error' },
  granted: { text: '已允许', color: 'onSurfaceVariant' },
  askable: { text: '未设置', color: 'onSurface' },
  denied: { text: '未允许', color: 'error' },
};

/** What the system lets the app do, and the way to change that. */
export function SystemPermissionPage() {
  const providers = useProviders();
  const statuses = useValue(systemPermissionStatusesProvider);
  const change = useAction(
    async (permission: SystemPermission, status: SystemPermissionStatus) => {
      // The status goes along because the way to a change depends on it: as the caption says, what
      // is unset can be granted directly, the rest in the system settings.
      await providers.read(systemPermissionServiceProvider).change(permission, status);
      // Reached only if the change didn't throw. A failure shows the toast and leaves the statuses
      // as they were read.
      providers.invalidate(systemPermissionStatusesProvider);
    },
    () => CorvaneToast.info('无法打开系统权限，请稍后重试'),
  );

  // A scale of exactly 1.4 still counts as normal; above it the status text gets an additional
  // class.
  const isTextLarge = useTextScale() > 1.4;
  const rowOf = ({ permission, icon, tone, title, description }: PermissionItem) => {
    // Rows are drawn only once there is a value, so the fallback serves a permission that is
    // absent from it: `camera` without an entry reads as 未设置.
    const status = statuses.value?.[permission] ?? 'askable';
    const { text, color } = statusTexts[status];
    return (
      <CorvaneSettingsRow
        key={permission}
        icon={icon}
        tone={tone}
        title={title}
        subtitle={description}
        trailing={
          <CorvaneText
            className={clsx(styles.status, isTextLarge && styles.below)}
            color={color}
            semanticsLabel={`权限状态：${text}`}
          >
            {text}
          </CorvaneText>
        }
        onTap={() => void change.run(permission, status)}
        testId={`systemPermission_${permission}`}
      />
    );
  };

  // An error wins over a value that may still be there, so the rows give way to the message and
  // its retry rather than show states that can't be confirmed.
  const isUnknown = statuses.hasError;
  return (
    <CorvaneSettingsPage title="系统权限">
      {isUnknown && (
        <div className={styles.unknown}>
          <CorvaneIcon icon="privacy" size={40} color="onSurfaceVariant" />
          <CorvaneText as="h2" variant="itemTitle">
            无法读取权限状态
          </CorvaneText>
          <CorvaneText as="p" variant="secondary">
            请稍后重试，或直接前往系统设置确认。
          </CorvaneText>
          <CorvaneButton
            type="text"
            label="重试"
            onPressed={() => providers.invalidate(systemPermissionStatusesProvider)}
          />
        </div>
      )}
      {!isUnknown && !statuses.hasValue && <CorvaneProgress />}
      {!isUnknown && statuses.hasValue && (
        <>
          <CorvaneSurfaceCard>
            <CorvaneDividedRows indent={60}>{items.map(rowOf)}</CorvaneDividedRows>
          </CorvaneSurfaceCard>
          <p className={styles.caption}>未设置的权限可直接授权，其他权限可前往系统设置查看或修改。</p>
        </>
      )}
    </CorvaneSettingsPage>
  );
}
