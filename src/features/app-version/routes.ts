import { createElement } from 'react';
import type { AppVersionCheckModel } from '#api/app-versions-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';

/**
 * Offers the newer version that a check has found. Resolves when the offer is closed; at once if there is none. Only a
 * recommended update can be postponed.
 */
export async function showAppVersionUpdateDialog(
  navigator: Navigator,
  { latest, updateType }: AppVersionCheckModel,
): Promise<void> {
  if (!latest || updateType === 'none') return;
  const { AppVersionUpdateDialog } = await import('./presentation/app-version-update-dialog.tsx');
  const required = updateType === 'required';
  await navigator.push(createElement(AppVersionUpdateDialog, { release: latest, required }), {
    kind: 'dialog',
    name: 'appVersionUpdate',
    dismissible: !required,
  });
}
