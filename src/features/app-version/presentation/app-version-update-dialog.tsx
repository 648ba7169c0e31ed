import { useState } from 'react';
import type { AppVersionReleaseModel } from '#api/app-versions-models.ts';
import { readUrl } from '#core/network/read-url.ts';
import { host } from '#platform/host/index.ts';
import { useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import styles from './app-version-update-dialog.module.css';
import { CorvaneVersionUpdateCard } from './corvane-version-update-card.tsx';

interface AppVersionUpdateDialogProps {
  release: AppVersionReleaseModel;
  /** It can't be closed, not even by opening the store. */
  required: boolean;
}

export function AppVersionUpdateDialog({ release, required }: AppVersionUpdateDialogProps) {
  const route = useRoute();
  const [opening, setOpening] = useState(false);
  const [failed, setFailed] = useState(false);
  useBackGuard(() => !required);

  const update = async () => {
    setOpening(true);
    setFailed(false);
    const opened = await openStore(release.storeUrl);
    if (opened && !required) return void route.close();
    setOpening(false);
    setFailed(!opened);
  };

  return (
    <>
      <div className={styles.blur} />
      <CorvaneVersionUpdateCard
        versionName={release.versionName}
        releaseNotes={release.releaseNotes}
        opening={opening}
        onUpdate={update}
        onLater={required ? undefined : () => route.close()}
        error={failed ? '暂时无法打开更新链接，请重试' : undefined}
      />
    </>
  );
}

/** Returns whether the store's page opened. */
async function openStore(storeUrl: string) {
  const url = readUrl(storeUrl);
  if (url?.protocol !== 'https:') return false;
  try {
    return await host.invoke('cn.kestrafe.customer/platform', 'openLink', { url: url.href });
  } catch {
    return false;
  }
}
