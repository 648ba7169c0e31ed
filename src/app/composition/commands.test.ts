import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { demoPassword } from '#demo/areas/sessions.ts';
import type { LoggedRequest } from '#demo/control.ts';
import { people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { authProvider } from '#features/auth/providers.ts';
import { files } from '#platform/files/index.ts';
import { type AnyCommand, Container } from '#runtime/providers/index.ts';
import { journalProvider, type Sent } from '#runtime/providers/journal.ts';
import { bindingsFor } from './index.ts';
import { applicantSteps } from './testing/applicant-steps.ts';
import { correctionsOf, otherFiles } from './testing/corrections.ts';
import { customerOrderSteps } from './testing/customer-order-steps.ts';
import { customerSteps, lastCustomerSteps } from './testing/customer-steps.ts';
import { portalSteps } from './testing/portal-steps.ts';
import { technicianSteps } from './testing/technician-steps.ts';
import { workerOrderSteps } from './testing/worker-order-steps.ts';
import { workerShowcaseSteps } from './testing/worker-showcase-steps.ts';

// The real application, on a device that keeps everything in memory.
vi.stubGlobal('caches', { delete: async () => true });
vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});
vi.mock('#platform/files/index.ts', async (original) => {
  const module = await original<typeof import('#platform/files/index.ts')>();
  return { ...module, files: module.memoryFiles() };
});
vi.mock('#core/media/image-encoder.ts', async (original) => ({
  ...(await original<typeof import('#core/media/image-encoder.ts')>()),
  openImageEncoder: () => ({
    encode: async () => ({ bytes: new Uint8Array([1]), width: 1, height: 1 }),
    close() {},
  }),
}));
vi.mock('#platform/database/index.ts', async (original) => {
  const module = await original<typeof import('#platform/database/index.ts')>();
  return { ...module, openDatabase: module.openMemoryDatabase };
});

let world: World;
let app: Container;

async function start(expected: 'unauthenticated' | 'authenticated') {
  const site = 'https://pay.test';
  const alipay = { paymentOrigin: site, webOrigin: site, appHost: '', appPackage: '' };
  app = new Container(bindingsFor({ environment: 'test', apiBaseUrl: world.apiBase, alipay }));
  app.listen(authProvider, () => {}, true);
  await vi.waitFor(() => expect(app.read(authProvider).status).toBe(expected));
}

async function open({ phone }: { readonly phone: string }) {
  world = await openWorld();
  world.demo.control.takeOver();
  await start('unauthenticated');
  await app.notifier(authProvider).loginWithPassword(phone, demoPassword);
}

async function close() {
  await app.notifier(authProvider).logout();
  app.dispose();
  await world.demo.close();
}

const groups = [
  { person: people[0], steps: customerOrderSteps },
  { person: people[0], steps: [...customerSteps, ...lastCustomerSteps] },
  { person: people[0], steps: portalSteps },
  { person: people[2], steps: [...workerOrderSteps, ...workerShowcaseSteps] },
  { person: people[2], steps: technicianSteps },
  { person: people[3], steps: applicantSteps },
];

test('no command is missing here', async () => {
  const tried = new Set(groups.flatMap(({ steps }) => steps.map(({ command }) => command)));
  const untried: string[] = [];
  for (const load of Object.values(
    import.meta.glob(['/src/features/*/application/**/*.ts', '!**/*.test.ts']),
  )) {
    for (const [name, value] of Object.entries((await load()) as object)) {
      if (isCommand(value) && !tried.has(value)) untried.push(name);
    }
  }
  expect(untried, 'Commands without a row in the tables of src/app/composition/testing').toEqual([]);
});

const isCommand = (value: unknown): value is AnyCommand => typeof value === 'function' && 'settle' in value;

describe.each(groups)('$person.name: an answer gets lost', ({ person, steps }) => {
  beforeAll(() => open(person));
  afterAll(close);

  test.each(steps)('$request', async ({ request, run, times, mayRepeat }) => {
    const { control } = world.demo;
    const before = control.requests(request).length;
    control.disturb(request, { lose: 'answer' });
    await run(app, world);
    expect(await times(app, world)).toBe(1);
    expect(control.requests(request).length - before).toBe(mayRepeat ? 2 : 1);
  });
});

describe.each(groups)('$person.name: a request gets lost', ({ person, steps }) => {
  beforeAll(() => open(person));
  afterAll(close);

  test.each(steps)('$request', async ({ request, run, times }) => {
    world.demo.control.disturb(request, { lose: 'request' });
    const isDone = await run(app, world).then(
      () => true,
      () => false,
    );
    expect(await times(app, world)).toBe(Number(isDone));
    if (!isDone) await run(app, world);
    expect(await times(app, world)).toBe(1);
  });
});

/** What doesn't get through to the backend: anything, or the next change. */
let lost: 'everything' | 'next change' | undefined;
/** From the next broken connection on, everything is lost. */
let isFailing = false;
const { fetch } = globalThis;
vi.stubGlobal('fetch', async (uri: string, request: RequestInit) => {
  if (lost === 'everything' || (lost && request.method !== 'GET')) {
    if (lost === 'next change') lost = undefined;
    throw new TypeError('fetch failed');
  }
  return fetch(uri, request).catch((error) => {
    if (isFailing) lost = 'everything';
    throw error;
  });
});

describe.each(groups)('$person.name: corrected after an outage', ({ person, steps }) => {
  beforeAll(async () => {
    await open(person);
    for (const path of otherFiles) await files.write(path, 'another file');
  });
  afterEach(() => {
    lost = undefined;
  });
  afterAll(close);

  const commands = steps.flatMap(({ command, ...step }) => (command ? [{ command, ...step }] : []));
  test.each(commands)('$request', async ({ command, request, run }) => {
    const { control } = world.demo;
    const journal = app.read(journalProvider);
    const noted = vi.spyOn(journal, 'add');

    // The first version arrives, and nobody can know.
    control.disturb(request, { lose: 'answer' });
    isFailing = true;
    const outcome = await run(app, world).catch((error) => error);
    isFailing = false;
    expect(lost, `No answer to ${request} got lost. The run has ended with: ${outcome}`).toBe('everything');
    lost = undefined;
    const first = noted.mock.lastCall?.[0] as Sent;

    const [area = ''] = request.slice(request.indexOf('/')).split('/*');
    const isAccepted = ({ method, path, status = 0 }: LoggedRequest) =>
      method !== 'GET' && path.startsWith(area) && status >= 200 && status < 300;
    const correct = async (corrected: unknown, fault: typeof lost) => {
      const before = control.requests().length;
      lost = fault;
      const isToldAsDone = await command(app, corrected as never).then(
        () => true,
        () => false,
      );
      lost = undefined;
      const isDone = control.requests().slice(before).some(isAccepted);
      if (isToldAsDone) expect({ corrected, fault, isDone }).toEqual({ corrected, fault, isDone: true });
    };
    const corrections = [...correctionsOf(first.input)];

    // If the app is killed as well, its next start knows only what was written down.
    const firstApp = app;
    await start('authenticated');
    for (const corrected of corrections.slice(0, 1)) await correct(corrected, 'next change');
    app.dispose();
    app = firstApp;

    for (const corrected of corrections) {
      for (const fault of ['next change', undefined] as const) {
        // Each correction is the first one.
        journal.remove(...noted.mock.calls.map(([sent]) => sent));
        journal.add(first);
        await correct(corrected, fault);
      }
    }
    // The next row finds things as the first version left them.
    await command(app, first.input as never).catch(() => undefined);
    noted.mockRestore();
  });
});
