import { useState } from 'react';
import type { AppVersionReleaseModel } from '#api/app-versions-models.ts';
import { readUrl } from '#core/network/read-url.ts';
import { useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import { openLink } from '#shared/presentation/phone-apps.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import styles from './app-version-update-dialog.module.css';
import { CorvaneVersionUpdateCard } from './corvane-version-update-card.tsx';

interface AppVersionUpdateDialogProps {
  release: AppVersionReleaseModel;
  /** It can't be closed, not even by opening the store. */
  required: boolean;
}

export function AppVersionUpdateDialog({ release, required }: AppVersionUpdateDialogProps) {
  const route = useRoute();
  const [failed, setFailed] = useState(false);
  useBackGuard(() => !required);

  const update = useAction(async () => {
    setFailed(false);
    if (!(await openStore(release.storeUrl))) setFailed(true);
    else if (!required) route.close();
  });

  return (
    <>
      <div className={styles.blur} />
      <CorvaneVersionUpdateCard
        versionName={release.versionName}
        releaseNotes={release.releaseNotes}
        opening={update.isBusy}
        onUpdate={update.run}
        onLater={required ? undefined : () => route.close()}
        error={failed ? '暂时无法打开更新链接，请重试' : undefined}
      />
    </>
  );
}

/** Returns whether the store's page opened. */
async function openStore(storeUrl: string) {
  const url = readUrl(storeUrl);
  return url?.protocol === 'https:' && (await openLink(url.href));
}
