import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ensureChromium } from './chromium.ts';

const reports = mkdtempSync(join(tmpdir(), 'test-reports-'));
const logicReport = join(reports, 'logic.json');
const flowsReport = join(reports, 'flows.json');

/** Runs one check. They run side by side, so each tells in one piece what it found, and only when it failed. */
function run(title: string, command: string): Promise<boolean> {
  const started = performance.now();
  const env = { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: flowsReport };
  const child = spawn(command, { shell: true, env, stdio: ['ignore', 'pipe', 'pipe'] });
  const output: Buffer[] = [];
  child.stdout.on('data', (chunk) => output.push(chunk));
  child.stderr.on('data', (chunk) => output.push(chunk));
  return new Promise((resolve) => {
    child.on('close', (code) => {
      const passed = code === 0;
      console.log(`${passed ? '✓' : '✗'} ${title} (${((performance.now() - started) / 1000).toFixed(1)} s)`);
      if (!passed) console.log(`${Buffer.concat(output)}\n`);
      resolve(passed);
    });
  });
}

const outcomes = await Promise.all([
  run('Types', 'tsc'),
  run('Lint', 'biome check --error-on-warnings'),
  // Biome takes a page that is loaded when it is opened for an import cycle.
  run('Import cycles', 'oxlint'),
  run('Logic', `vitest run --reporter=dot --reporter=json --outputFile.json=${logicReport}`),
]);
// Browsers keep every core busy. Beside them the logic took as long as they do, and they were slower themselves.
outcomes.push(
  await ensureChromium().then(
    () => run('Browser flows', 'playwright test --reporter=dot,json'),
    (error) => {
      console.log(`✗ Browser flows\n${error.message}\n`);
      return false;
    },
  ),
);

// A runner that broke before its first test leaves no report.
const read = (report: string) => (existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {});
const { numPassedTests = 0, numFailedTests = 0, numPendingTests = 0 } = read(logicReport);
const { expected = 0, flaky = 0, unexpected = 0, skipped = 0 } = read(flowsReport).stats ?? {};
rmSync(reports, { recursive: true });
if (flaky > 0) console.log(`\n${flaky} flows passed only at another try`);
console.log(
  `\n${numPassedTests + expected + flaky} passed, ${numFailedTests + unexpected} failed, ${numPendingTests + skipped} skipped`,
);
process.exitCode = outcomes.every(Boolean) ? 0 : 1;
