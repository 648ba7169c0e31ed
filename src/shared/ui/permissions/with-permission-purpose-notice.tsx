import { nextFrame } from '#runtime/frames.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import styles from './with-permission-purpose-notice.module.css';

/** Says at the top of the screen what a permission is for while `action` has the system ask for it. */
export async function withPermissionPurposeNotice<T>(
  navigator: Navigator,
  displayName: string,
  purpose: string,
  action: () => Promise<T>,
): Promise<T> {
  void navigator.push(<PermissionPurposeNotice displayName={displayName} purpose={purpose} />, {
    kind: 'menu',
    name: 'permissionPurpose',
    dismissible: false,
  });
  const notice = navigator.top;
  notice.guard(() => false);
  try {
    await nextFrame();
    return await action();
  } finally {
    notice.close();
  }
}

function PermissionPurposeNotice({ displayName, purpose }: { displayName: string; purpose: string }) {
  return (
    <div className={styles.notice} role="alert" data-testid="permissionPurpose">
      <p className={styles.title}>{displayName}权限用途</p>
      <p>{purpose}</p>
    </div>
  );
}
