import {
  boolean,
  checked,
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
  minimumSupportedBuildNumber: checked(integer),
  releaseNotes: text,
  storeUrl: text,
  publishedAt: checked(timestamp),
});
export type AppVersionReleaseModel = ModelOf<typeof AppVersionReleaseModel>;

export const AppVersionCheckModel = record({
  platform: text,
  currentVersionName: checked(text),
  currentBuildNumber: checked(integer),
  updateAvailable: checked(boolean),
  updateType: lenient(oneOf({ NONE: 'none', RECOMMENDED: 'recommended', REQUIRED: 'required' }), 'none'),
  latest: lenient(AppVersionReleaseModel),
});
export type AppVersionCheckModel = ModelOf<typeof AppVersionCheckModel>;
