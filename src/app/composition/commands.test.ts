import './testing/device-in-memory.ts';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import { demoPassword } from '#demo/areas/sessions.ts';
import type { LoggedRequest } from '#demo/control.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import { authProvider } from '#features/auth/providers.ts';
import { files } from '#platform/files/index.ts';
import { type AnyCommand, type Container, OvertakenRun } from '#runtime/providers/index.ts';
import { journalProvider, type Sent } from '#runtime/providers/journal.ts';
import { correctionsOf, otherFiles } from './testing/corrections.ts';
import { groups } from './testing/groups.ts';
import { startApp } from './testing/start-app.ts';

let world: World;
let app: Container;

async function open({ phone }: { readonly phone: string }) {
  world = await openWorld();
  world.demo.control.takeOver();
  app = await startApp(world);
  await app.notifier(authProvider).loginWithPassword(phone, demoPassword);
}

async function close() {
  await app.notifier(authProvider).logout();
  app.dispose();
  await world.demo.close();
}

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

const isCommand = (value: unknown): value is AnyCommand => typeof value === 'function' && 'lane' in value;

describe.each(groups)('$person.name: an answer gets lost', ({ person, steps }) => {
  beforeAll(() => open(person));
  afterAll(close);

  test.each(steps)('$request', async ({ request, run, times, mayRepeat }) => {
    const { control } = world.demo;
    const before = control.requests(request).length;
    control.disturb(request, { lose: 'answer' });
    // The one before it took long.
    ServerClock.instance.synchronize(ServerClock.instance.earliest(), 10_000);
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
    if (isDone) return;
    await run(app, world);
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

describe.each(groups)('$person.name: sent again after an outage', ({ person, steps }) => {
  beforeAll(async () => {
    await open(person);
    for (const path of otherFiles) await files.write(path, 'another file');
  });
  afterEach(() => {
    lost = undefined;
  });
  afterAll(close);

  const commands = steps.flatMap(({ command, ...step }) => (command ? [{ command, ...step }] : []));
  test.each(commands)('$request', async ({ command, request, run, times, undo, looksBefore, mayRepeat }) => {
    const { control } = world.demo;
    const journal = app.read(journalProvider);
    const noted = vi.spyOn(journal, 'add');

    /** Sends the first version into an outage: nobody can know whether it has arrived. */
    const sendFirst = async (lose: 'request' | 'answer') => {
      control.disturb(request, { lose });
      isFailing = true;
      const outcome = await run(app, world).catch((error) => error);
      isFailing = false;
      expect(lost, `No ${lose} of ${request} got lost. The run has ended with: ${outcome}`).toBe(
        'everything',
      );
      lost = undefined;
      return noted.mock.lastCall?.[0] as Sent;
    };
    let first: Sent;

    const [area = ''] = request.slice(request.indexOf('/')).split('/*');
    const isAccepted = ({ method, path, status = 0 }: LoggedRequest) =>
      method !== 'GET' && path.startsWith(area) && status >= 200 && status < 300;
    /** Whether it is told as done after all that. */
    const sendAgain = async (input: unknown, { act, fault }: Try = {}) => {
      // Each try is the first one.
      journal.remove(...noted.mock.calls.map(([sent]) => sent));
      await journal.add(first);
      passSeconds(5);
      await act?.();
      passSeconds(5);
      const before = control.requests().length;
      lost = fault;
      const isKnown =
        act === hearThatItCounts && journal.of(first.command).some(({ hasArrived }) => hasArrived);
      const failure = await command(app, input as never).then(
        () => undefined,
        (error) => error,
      );
      lost = undefined;
      if (isKnown) expect(failure).toBeInstanceOf(OvertakenRun);
      return { isTold: failure === undefined, isDone: control.requests().slice(before).some(isAccepted) };
    };
    const sendAnother = async () => journal.add({ ...first, about: 'another', requestId: 'another' });
    /** A second page of the same form is still open. */
    const hearThatItCounts = () => command(app, first.input as never);

    const correct = async (corrected: unknown, act?: Try['act']) => {
      const { isTold, isDone } = await sendAgain(corrected, { act, fault: 'next change' });
      if (isTold) expect({ corrected, act, isDone }).toMatchObject({ isDone: true });
    };

    if (!mayRepeat) {
      first = await sendFirst('request');
      const [corrected] = correctionsOf(first.input);
      if (corrected !== undefined) for (const act of [undefined, sendAnother]) await correct(corrected, act);
    }
    first = await sendFirst('answer');
    const onceDone = await times(app, world);
    for (const act of [undefined, sendAnother, undo && (() => undo(app, world))]) {
      const { isTold } = await sendAgain(first.input, { act });
      expect({ act, isTold, times: await times(app, world) }).toEqual({ act, isTold: true, times: onceDone });
    }
    for (const corrected of correctionsOf(first.input)) {
      for (const act of [undefined, sendAnother, looksBefore ? undefined : hearThatItCounts]) {
        await correct(corrected, act);
      }
    }
    // The next row finds things as the first version left them.
    await command(app, first.input as never).catch(() => undefined);
    noted.mockRestore();
  });
});

interface Try {
  /** What the person does before. */
  readonly act?: (() => Promise<unknown>) | undefined;
  readonly fault?: typeof lost;
}

/** People need some to correct what they wrote. */
function passSeconds(seconds: number) {
  world.demo.control.passTime(seconds * 1000);
  ServerClock.instance.synchronize(new Date(ServerClock.instance.now().getTime() + seconds * 1000), 0);
}
