import { exec } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { promisify } from 'node:util';
import { chromium } from '@playwright/test';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The browser for tests and measurements: from the setting `CHROMIUM_PATH`, the PATH or Playwright's own download. */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = folders.flatMap((folder) => names.map((name) => join(folder, name)));
  return [...onPath, chromium.executablePath()].find(isExecutable);
}

/** Finds a browser or installs one: Playwright's, else the system's package where this process may install it. */
export async function ensureChromium(): Promise<void> {
  if (findChromium()) return;
  console.log('No Chromium here yet, installing one …');
  const installers = ['npx playwright install --no-shell chromium'];
  if (process.platform === 'linux' && process.getuid?.() === 0) {
    installers.push('apt-get update && apt-get install -y --no-install-recommends chromium fonts-noto-cjk');
  }
  for (const installer of installers) {
    await promisify(exec)(installer).catch(({ message }) => console.log(message.split('\n', 2).join('\n')));
    if (findChromium()) return;
  }
  throw new Error(
    'The browser tests need Chromium, and none could be installed. Install Chromium or Chrome yourself; ' +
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

/** Keep the browser from asking its maker's services, which a closed network answers with errors. */
export const quietFlags = [
  '--disable-gpu',
  '--disable-quic',
  '--no-first-run',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
];
