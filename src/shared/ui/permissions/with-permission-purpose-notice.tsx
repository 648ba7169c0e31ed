import { useEffect } from 'react';
import { nextFrame } from '#runtime/frames.ts';
import { type Navigator, useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import styles from './with-permission-purpose-notice.module.css';

/** Says at the top of the screen what a permission is for while `action` has the system ask for it. */
export function withPermissionPurposeNotice<T>(
  navigator: Navigator,
  displayName: string,
  purpose: string,
  action: () => Promise<T>,
): Promise<T> {
  const asking = nextFrame().then(action);
  void navigator.push(
    <PermissionPurposeNotice displayName={displayName} purpose={purpose} asking={asking} />,
    {
      kind: 'menu',
      name: 'permissionPurpose',
      dismissible: false,
    },
  );
  return asking;
}

interface PermissionPurposeNoticeProps {
  displayName: string;
  purpose: string;
  asking: Promise<unknown>;
}

function PermissionPurposeNotice({ displayName, purpose, asking }: PermissionPurposeNoticeProps) {
  const route = useRoute();
  useBackGuard(() => false);
  useEffect(() => {
    const close = () => void route.close();
    asking.then(close, close);
  }, [asking, route]);
  return (
    <div className={styles.notice} role="alert" data-testid="permissionPurpose">
      <p className={styles.title}>{displayName}权限用途</p>
      <p>{purpose}</p>
    </div>
  );
}
