import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';

/** A Chromium as old as the oldest WebView that runs the app, from the npm registry: 57 MB, for Linux only. */
const browserPackage = '@sparticuz/chromium@109.0.6';
const browser = resolve('node_modules/.oldest-chromium');

function fetchBrowser() {
  console.log(`Fetching ${browserPackage} …`);
  mkdirSync('node_modules', { recursive: true });
  const folder = mkdtempSync(resolve('node_modules/.fetched-'));
  try {
    const file = execFileSync('npm', ['pack', browserPackage, '--silent', '--pack-destination', folder], {
      encoding: 'utf8',
    }).trim();
    execFileSync('tar', ['-xf', join(folder, file), '-C', folder]);
    const program = join(folder, 'chromium');
    writeFileSync(program, brotliDecompressSync(readFileSync(join(folder, 'package/bin/chromium.br'))), {
      mode: 0o755,
    });
    // A run that was cut off leaves no half of it.
    renameSync(program, browser);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

if (!existsSync(browser)) fetchBrowser();
const { status } = spawnSync('playwright', ['test', ...process.argv.slice(2)], {
  stdio: 'inherit',
  env: { ...process.env, CHROMIUM_PATH: browser },
});
process.exitCode = status ?? 1;
