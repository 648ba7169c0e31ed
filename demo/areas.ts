import type { Area } from './area.ts';
import { accountDevices } from './areas/account-devices.ts';
import { accountSecurity } from './areas/account-security.ts';
import { appVersions } from './areas/app-versions.ts';
import { clientFeatures } from './areas/client-features.ts';
import { legal } from './areas/legal.ts';
import { push } from './areas/push.ts';
import { realtime } from './areas/realtime.ts';
import { sessions } from './areas/sessions.ts';
import { uploads } from './areas/uploads.ts';
import { wechat } from './areas/wechat.ts';
import { workerProfiles } from './areas/worker-profiles.ts';

/** Everything that the backend can do. A new subject is a module in `areas/` and a line here. */
export const areas: readonly Area[] = [
  legal,
  sessions,
  wechat,
  accountSecurity,
  realtime,
  uploads,
  clientFeatures,
  appVersions,
  accountDevices,
  push,
  workerProfiles,
];
