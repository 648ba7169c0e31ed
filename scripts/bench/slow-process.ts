import { Worker } from 'node:worker_threads';
import type { Browser } from '@playwright/test';
import { slowdown } from './measuring.ts';

const periodMs = 4;

/**
 * Lets the pages of a browser work only a part of the time, with all their threads: the browser's own way to slow a page
 * down leaves its workers, and so its databases, at full speed. Returns how to end it.
 */
export async function slowDownProcesses(browser: Browser): Promise<() => Promise<void>> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const renderers = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const stop = new Int32Array(new SharedArrayBuffer(4));
  const worker = new Worker(
    `const { renderers, stop, workMs, restMs } = require('node:worker_threads').workerData;
    const signal = (name) => { for (const id of renderers) try { process.kill(id, name) } catch {} };
    while (Atomics.load(stop, 0) === 0) {
      signal('SIGSTOP');
      Atomics.wait(stop, 0, 0, restMs);
      signal('SIGCONT');
      Atomics.wait(stop, 0, 0, workMs);
    }`,
    {
      eval: true,
      workerData: {
        renderers,
        stop,
        workMs: periodMs / slowdown,
        restMs: periodMs - periodMs / slowdown,
      },
    },
  );
  const ended = new Promise((resolve) => worker.once('exit', resolve));
  return async () => {
    Atomics.store(stop, 0, 1);
    Atomics.notify(stop, 0);
    await ended;
    await session.detach();
  };
}
