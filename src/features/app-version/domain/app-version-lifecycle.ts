import type { AppVersionCheckModel } from '#api/app-versions-models.ts';
import { provider } from '#runtime/providers/index.ts';

/** Asks the backend about newer versions of the app. */
export interface AppVersionLifecycle {
  /** `undefined` if the check failed, for whatever reason. */
  check(): Promise<AppVersionCheckModel | undefined>;
}

export const appVersionLifecycleProvider = provider<AppVersionLifecycle>(
  'appVersionLifecycle',
  () => ({ check: async () => undefined }),
  { keep: true },
);
