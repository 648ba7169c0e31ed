import { exec } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { promisify } from 'node:util';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The browser for tests and measurements: from the setting `CHROMIUM_PATH` or the PATH. */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => names.map((name) => join(folder, name))).find(isExecutable);
}

/**
 * Finds a browser, or installs the system's package where this process may. It never fetches a browser from anywhere
 * else: many networks reach their package mirrors only.
 */
export async function ensureChromium(): Promise<void> {
  if (findChromium()) return;
  if (process.platform === 'linux' && process.getuid?.() === 0) {
    console.log('No Chromium here yet, installing the system’s package …');
    await promisify(exec)(
      'apt-get update && apt-get install -y --no-install-recommends chromium fonts-noto-cjk',
    ).catch(({ message }) => console.log(message.split('\n', 2).join('\n')));
    if (findChromium()) return;
  }
  throw new Error(
    'The browser tests need Chromium. Install Chromium or Chrome; ' +
      'if it is not on the PATH, name its program file in the setting CHROMIUM_PATH.',
  );
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * For every window Chromium also draws the suggestions of its address bar, which is never seen here: two pages that
 * take more time than many a test. It heeds only the last list of features, so Playwright's own stands here again.
 */
const disabledFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

/** Keep the browser from asking its maker's services, which a closed network answers with errors. */
export const quietFlags = [
  '--disable-gpu',
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  `--disable-features=${disabledFeatures}`,
];
