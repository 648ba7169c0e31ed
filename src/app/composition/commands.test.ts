import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { demoPassword } from '#demo/areas/sessions.ts';
import { people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { authProvider } from '#features/auth/providers.ts';
import { type AnyCommand, Container } from '#runtime/providers/index.ts';
import { bindingsFor } from './index.ts';
import { applicantSteps } from './testing/applicant-steps.ts';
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

async function open({ phone }: { readonly phone: string }) {
  world = await openWorld();
  world.demo.control.takeOver();
  const site = 'https://pay.test';
  const alipay = { paymentOrigin: site, webOrigin: site, appHost: '', appPackage: '' };
  app = new Container(bindingsFor({ environment: 'test', apiBaseUrl: world.apiBase, alipay }));
  app.listen(authProvider, () => {}, true);
  await vi.waitFor(() => expect(app.read(authProvider).status).toBe('unauthenticated'));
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
  expect(untried).toEqual([]);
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
