/*
 * Starts the demo on a free port and talks to it with `fetch`, to check its faults, its clock and
 * its control over HTTP. Each test gets a new demo with a single area, `letters`, which records
 * what reaches it, so the letters and the numbering of requests begin anew.
 */
import { Hono } from 'hono';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Area, DemoEnv } from './area.ts';
import { succeed } from './envelope.ts';
import { type Demo, startDemo } from './start-demo.ts';

const letters = {
  name: 'letters',
  open({ api }) {
    const received: unknown[] = [];
    // `push` returns the new length, so the answer carries the number of letters so far.
    api.post('/letters/:box', async (c) => succeed(c, received.push(await c.req.json())));
    return { received, actions: { deliver: (letter: string) => received.push(letter) } };
  },
} satisfies Area;

const noPages = () => new Hono<DemoEnv>();

let demo: Demo;
beforeEach(async () => {
  demo = await startDemo({ pages: noPages, areas: [letters], controlOverHttp: true });
});
afterEach(() => demo.close());

const post = (path: string, body: unknown) =>
  fetch(demo.url + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });

// The faults share a pattern and are used up in the order they were set, one for each request; the
// fourth request finds none left.
test('a fault meets one request, and the log tells how each one ended', async () => {
  demo.control.disturb('POST /letters/*', { lose: 'request' });
  demo.control.disturb('POST /letters/*', { lose: 'answer' });
  demo.control.disturb('POST /letters/*', {
    delayMs: 50,
    refuse: { status: 503, code: 'BUSY', message: '服务繁忙' },
  });

  await expect(post('/api/v1/letters/home', 'first')).rejects.toThrow();
  await expect(post('/api/v1/letters/home', 'second')).rejects.toThrow();
  const started = performance.now();
  const refused = await post('/api/v1/letters/home', 'third');
  // One millisecond less than the delay, as the timer and this clock may round differently.
  expect(performance.now() - started).toBeGreaterThanOrEqual(49);
  expect(await refused.json()).toEqual({
    success: false,
    code: 'BUSY',
    message: '服务繁忙',
    requestId: 'demo-3',
  });
  await post('/api/v1/letters/home?stamp=red', 'fourth');

  // `second` arrived although its sender saw a failure: only the answer was lost. `first` and
  // `third` never reached the area.
  expect(demo.use(letters).received).toEqual(['second', 'fourth']);
  const log = demo.control.requests('POST /letters/home');
  // A request that was lost, or whose answer was, has no status in the log.
  expect(log.map(({ status }) => status)).toEqual([undefined, undefined, 503, 200]);
  expect(log[3]).toMatchObject({ path: '/letters/home', query: { stamp: 'red' }, body: 'fourth' });
});

test('time that passes shows in the date of every answer', async () => {
  demo.control.passTime(3_600_000);
  // No route matches this path, yet even the refusal carries the shifted date.
  const date = Date.parse((await post('/api/v1/nowhere', null)).headers.get('date') ?? '');
  // The header holds whole seconds and the request takes time, hence ten seconds of slack on the
  // hour.
  expect(date - Date.now()).toBeGreaterThan(3_590_000);
});

test('over HTTP the control does the same, if it was asked for', async () => {
  await post('/demo/control/disturb', {
    requests: 'POST /letters/*',
    refuse: { status: 429, code: 'SLOW', message: '请稍候' },
  });
  expect((await post('/api/v1/letters/home', 'first')).status).toBe(429);
  await post('/demo/control/letters/deliver', ['by hand']);
  expect(demo.use(letters).received).toEqual(['by hand']);
  // Every plain object inherits a `constructor`, which must not pass for an action of the area.
  expect((await post('/demo/control/letters/constructor', [])).status).toBe(404);
  expect((await post('/demo/control/disturb', { lose: 'answer' })).status).toBe(400);

  // Without `controlOverHttp` the control's routes aren't mounted, so the path ends in the general
  // 404.
  const closed = await startDemo({ pages: noPages });
  expect((await fetch(`${closed.url}/demo/control/requests`)).status).toBe(404);
  await closed.close();
});
