/*
 * Checks that what one person began is not sent in the name of the next. Each case signs somebody
 * in, starts an action that gets stuck, signs them out, signs the next person in, lets the action
 * go on and expects no further request from it. The first suite holds back code, another app or
 * the phone's position; the second holds back the backend's answers through a stubbed fetch. The
 * world, the app and the pending promises are shared by the module, so the cases have to run one
 * after another.
 */
import './testing/device-in-memory.ts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  type DeviceLocationService,
  deviceLocationServiceProvider,
} from '#core/location/device-location-service.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { type WechatOpenSdk, wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { demoPassword } from '#demo/areas/sessions.ts';
import { matches, type RequestPattern } from '#demo/control.ts';
import { people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import {
  authProvider,
  authRepositoryProvider,
  socialLoginAuthorizationServiceProvider,
} from '#features/auth/providers.ts';
import { workerLocationCheckProvider } from '#features/orders/application/worker/worker-arrival-location.ts';
import { reportContent } from '#features/portal/application/content-report.ts';
import { bindSocialAccount } from '#features/profile/application/social-binding.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { nextFrame } from '#runtime/frames.ts';
import { type Container, override, type Providers } from '#runtime/providers/index.ts';
import { customerAppLifecycleProvider } from '../lifecycle/customer-app-lifecycle.ts';
import { firstScreenProvider } from '../startup/first-screen.ts';
import { groups } from './testing/groups.ts';
import { startApp } from './testing/start-app.ts';

/** Nothing before the first report has needed it. */
const code = vi.hoisted(() => ({ arrival: Promise.resolve() }));
// vi.mock is moved above the imports, which is why code comes from vi.hoisted. The factory runs
// when the module is first imported, so a test has to set code.arrival before that; until then it
// is resolved and holds nothing up.
vi.mock('#api/portal-api.ts', async (original) => {
  await code.arrival;
  return original();
});

const next = people[1];
let world: World;
let app: Container;

async function open() {
  world = await openWorld();
  world.demo.control.takeOver();
  const otherApps = [
    override(wechatOpenSdkProvider, { isWechatInstalled: async () => true } as WechatOpenSdk),
    override(socialLoginAuthorizationServiceProvider, {
      authorizeWechat: () => awaited.promise.then(() => 'a code'),
    }),
    override(deviceLocationServiceProvider, {
      // awaited is looked up at the call and not when the app starts, so the fresh one from
      // beforeEach is what gets waited for.
      getCurrentObservationGcj02: () => awaited.promise.then(() => here),
    } as Partial<DeviceLocationService> as DeviceLocationService),
  ];
  app = await startApp(world, otherApps);
  app.notifier(customerAppLifecycleProvider);
}

/** What comes from the phone or another app when a test says so. */
let awaited = pendingAnswer<void>();
const here = {
  location: { latitude: 30.27, longitude: 120.15 },
  accuracyMeters: 10,
  locationAcquiredAt: new Date(),
};

async function close() {
  app.dispose();
  await world.demo.close();
}

async function signIn({ phone }: { readonly phone: string }) {
  await app.notifier(authProvider).loginWithPassword(phone, demoPassword);
  // By then the login page has gone, and what was loaded for it.
  await vi.waitFor(() => expect(app.read(firstScreenProvider)).toMatch(/Shell$/));
}

async function signOut() {
  await app.notifier(authProvider).logout();
  await nextFrame();
}

/** What the number on the app's icon is made from, whoever is signed in. */
const ownLoads = ['GET /customer/support-chat', 'GET /account/conversations'];

/** What the app asks or sends after `action`, in the name of whoever is signed in by then. */
async function sentAfter(action: () => unknown) {
  const { control } = world.demo;
  // Marks where the record stands: with 20 requests before the action and 22 after it, the last
  // two are returned, less those in ownLoads.
  const before = control.requests().length;
  await action();
  const sent = control.requests().slice(before);
  return sent.map(({ method, path }) => `${method} ${path}`).filter((request) => !ownLoads.includes(request));
}

interface Hanging {
  readonly request: RequestPattern;
  /** The backend has done it, and the answer hangs. Otherwise the request does, and gets lost. */
  readonly isDone: boolean;
  /**
   * Resolved when the request has reached the stub and, if isDone, the backend has answered it.
   * Rejected if the command ends without having sent it.
   */
  readonly begun: ReturnType<typeof pendingAnswer<void>>;
  /**
   * Resolved by the test to let the held request return its answer or fail.
   */
  readonly end: ReturnType<typeof pendingAnswer<void>>;
}
let hanging: Hanging | undefined;

const { fetch } = globalThis;
vi.stubGlobal('fetch', async (uri: string, request: RequestInit) => {
  // Patterns know neither the base address nor the query, so the base followed by /orders?page=2
  // becomes /orders.
  const asked = { method: String(request.method), path: uri.slice(world.apiBase.length).replace(/\?.*/, '') };
  if (!hanging || !matches(asked, hanging.request)) return fetch(uri, request);
  const { isDone, begun, end } = hanging;
  // Cleared at once, so that one request hangs and a later one of the same kind goes straight
  // through.
  hanging = undefined;
  // With isDone the backend acts before the test goes on to sign out; without it the request never
  // gets there.
  const answer = isDone ? await fetch(uri, request) : undefined;
  begun.resolve();
  await end.promise;
  // fetch itself rejects with a TypeError when the network fails, so this looks like a lost
  // connection.
  if (!answer) throw new TypeError('fetch failed');
  return answer;
});

const waits = [
  {
    what: 'the code that sends a report',
    person: people[0],
    begin(app: Providers) {
      code.arrival = awaited.promise;
      return reportContent(app, { type: 'POST', id: 'post-1' }, '广告诈骗');
    },
  },
  {
    what: 'WeChat’s answer',
    person: people[0],
    begin: (app: Providers) => bindSocialAccount(app, 'wechat'),
  },
  {
    what: 'the position of a technician',
    person: people[2],
    begin(app: Providers) {
      const orderId = world.demo.use(orderStories).actions.create({ service: 'head', until: 'depart' });
      return app.notifier(workerLocationCheckProvider({ orderId, shared: false })).locate();
    },
  },
];

describe('somebody signs out while the app waits', () => {
  beforeAll(open);
  beforeEach(() => {
    // A promise that an earlier case has resolved would let the next one run through without
    // waiting.
    awaited = pendingAnswer<void>();
  });
  afterEach(signOut);
  afterAll(close);

  test.each(waits)('for $what', async ({ person, begin }) => {
    await signIn(person);
    // ofThisEra is called while the first person is still signed in. The action may well fail once
    // they are gone, which is accepted: its error becomes a plain value, and what counts is what
    // it sends.
    const running = begin(app.ofThisEra()).catch((error) => error);
    await signOut();
    await signIn(next);
    const sent = await sentAfter(() => {
      // Released inside sentAfter, so that the count begins just before the action goes on;
      // returning running keeps it open until the action has ended.
      awaited.resolve();
      return running;
    });
    expect(sent).toEqual([]);
  });

  test('in a chat, which stores what they write for as long as they see it, if they only have to sign in again', async () => {
    await signIn(people[0]);
    const close = vi.fn();
    app.read(whileSignedIn('chat', () => ({ close })));
    // Having to sign in again must leave open what whileSignedIn keeps, whereas the full sign-out
    // below has to close it exactly once.
    await app.read(authRepositoryProvider).logout('toSignInAgain');
    expect(close).not.toHaveBeenCalled();
    await signOut();
    expect(close).toHaveBeenCalledOnce();
  });
});

describe.each(groups)('$person.name signs out while a request hangs', ({ person, steps }) => {
  beforeAll(open);
  afterEach(signOut);
  afterAll(close);

  // Steps that are not marked as commands are left out.
  const commands = steps.filter(({ command }) => command);
  test.each(commands)('$request', async ({ request, run }) => {
    // Both ways a request can hang: first it is lost on its way and fails, then it has taken
    // effect and its answer comes late.
    for (const isDone of [false, true]) {
      await signIn(person);
      const begun = pendingAnswer<void>();
      const end = pendingAnswer<void>();
      hanging = { request, isDone, begun, end };
      const running = run(app.ofThisEra(), world).catch((error) => error);
      // Should the command end before its request was seen, this fails the test at once with the
      // reason instead of letting it run into the timeout. Once begun is resolved, the rejection
      // changes nothing.
      running.then((error) => begun.reject(new Error(`${request} was never sent`, { cause: error })));
      await begun.promise;

      await signOut();
      await signIn(next);
      const sent = await sentAfter(() => {
        end.resolve();
        return running;
      });
      // isDone stands on both sides so that a failure shows which of the two rounds it came from.
      expect({ isDone, sent }).toEqual({ isDone, sent: [] });
      // The next round signs the first person in again, so the next one has to leave here and not
      // just in afterEach.
      await signOut();
    }
  });
});
