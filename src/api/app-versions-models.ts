import {
  boolean,
  dropped,
  integer,
  lenient,
  type ModelOf,
  oneOf,
  record,
  text,
  timestamp,
} from './json/index.ts';

export type AppUpdateType = 'none' | 'recommended' | 'required';

export const AppVersionReleaseModel = record({
  versionName: text,
  buildNumber: integer,
  minimumSupportedBuildNumber: dropped(integer),
  releaseNotes: text,
  storeUrl: text,
  publishedAt: dropped(timestamp),
});
export type AppVersionReleaseModel = ModelOf<typeof AppVersionReleaseModel>;

export const AppVersionCheckModel = record({
  platform: text,
  currentVersionName: dropped(text),
  currentBuildNumber: dropped(integer),
  updateAvailable: dropped(boolean),
  updateType: lenient(oneOf({ NONE: 'none', RECOMMENDED: 'recommended', REQUIRED: 'required' }), 'none'),
  latest: lenient(AppVersionReleaseModel),
});
export type AppVersionCheckModel = ModelOf<typeof AppVersionCheckModel>;
