import { type Answer, type Answers, findAnswer } from './answers.ts';
import { browserDevice } from './browser-answers.ts';
import { acceptConsent } from './browser-consent.ts';
import type {
  AnswerOf,
  AppCalls,
  AppChannel,
  AppMethod,
  ArgumentsOf,
  DeviceInfo,
  EventChannel,
  HostCalls,
  HostChannel,
  HostEvents,
  HostMethod,
  HostPermissionState,
  LocationFix,
  MapApp,
  Permission,
  PushPayload,
  Surroundings,
} from './contract.ts';
import { HostError, HostMethodMissing } from './host.ts';
import type { Incoming } from './incoming.ts';

/** The phone as a test describes it. */
type HostScene = Surroundings & {
  /** Whether the person has accepted the privacy policy at an earlier start. */
  readonly consent: boolean;
  readonly permissions: Readonly<Record<Permission, HostPermissionState>>;
  /** What the person answers when an `askable` permission is asked for. */
  readonly whenAsked: Readonly<Record<Permission, HostPermissionState>>;
  readonly locationService: boolean;
  readonly location: LocationFix;
  readonly device: DeviceInfo;
  readonly maps: readonly MapApp[];
  /** Names the phone's key store: what one has wrapped, no other opens. */
  readonly keyStore: string;
  /** The notification whose opening has started the app. */
  readonly opened: PushPayload | null;
};

/** What differs from the usual phone, or from how it was. */
export type HostSceneChange = Partial<
  Omit<HostScene, 'permissions' | 'whenAsked'> & {
    readonly permissions: Partial<HostScene['permissions']>;
    readonly whenAsked: Partial<HostScene['whenAsked']>;
  }
>;

/**
 * Plays the phone in a test. The page has it as `window.__host` when the test has put a `window.__hostScene`
 * there before the page started, as Playwright's `addInitScript` does. No link, message or stored value can do
 * that, and a page inside a native host never looks for it.
 */
interface HostScript {
  /** Changes the phone; the app is notified at once. */
  set(change: HostSceneChange): void;
  /** A new fix: the answer from now on, and sent to every tracking session. */
  locate(fix: LocationFix): void;
  push(payload: PushPayload, kind: 'received' | 'opened'): Promise<void>;
  back(): Promise<void>;
  event<C extends EventChannel>(channel: C, event: HostEvents[C]): void;
  call<C extends AppChannel, M extends AppMethod<C>>(
    channel: C,
    method: M,
    ...args: ArgumentsOf<AppCalls[C][M]>
  ): Promise<unknown>;
  /** Answers a method with this value from now on. */
  answer<C extends HostChannel, M extends HostMethod<C>>(
    channel: C,
    method: M,
    value: AnswerOf<HostCalls[C][M]>,
  ): void;
  /** Lets a method fail from now on. */
  fail<C extends HostChannel>(channel: C, method: HostMethod<C>, failure: HostFailure): void;
  /** Ends what `answer` or `fail` began. */
  restore<C extends HostChannel>(channel: C, method: HostMethod<C>): void;
  /** The calls that the app has made, oldest first. */
  calls(channel?: HostChannel, method?: string): readonly HostCall[];
}

type HostFailure = 'missing' | { readonly code: string; readonly message?: string };

type HostCall = {
  readonly channel: string;
  readonly method: string;
  readonly args: readonly unknown[];
};

declare global {
  interface Window {
    __hostScene?: HostSceneChange;
    __host?: HostScript;
  }
}

const forAll = <T>(value: T): Record<Permission, T> => ({
  location: value,
  camera: value,
  microphone: value,
  notifications: value,
});

const usualPhone: HostScene = {
  lifecycle: 'resumed',
  safeArea: { top: 0, bottom: 0 },
  keyboardInset: 0,
  textScale: 1,
  consent: false,
  permissions: forAll('askable'),
  whenAsked: forAll('granted'),
  locationService: true,
  location: { errorCode: 1, errorInfo: 'The test has set no location' },
  device: browserDevice,
  maps: ['amap'],
  keyStore: 'usual phone',
  opened: null,
};

/** Takes the app's calls before the browser answers them. */
export type CallScript = (channel: string, method: string, args: readonly unknown[]) => Answer | undefined;

export function startHostScript(incoming: Incoming): CallScript | undefined {
  const wanted = globalThis.window?.__hostScene;
  if (wanted === undefined) return undefined;

  let scene = changed(usualPhone, wanted);
  if (scene.consent) acceptConsent();
  const calls: HostCall[] = [];
  const replaced = new Map<string, Answer>();
  const tracking = new Set<string>();
  const answers = scriptedAnswers(
    () => scene,
    (change) => {
      scene = changed(scene, change);
    },
    tracking,
  );
  const call: HostScript['call'] = (channel, method, ...args) => incoming.call(channel, method, args);

  window.__host = {
    set: (change) => {
      scene = changed(scene, change);
      incoming.event('cn.kestrafe.customer/platform/surroundings', surroundingsOf(scene));
    },
    locate: (location) => {
      scene = { ...scene, location };
      for (const sessionId of tracking) {
        void call('cn.kestrafe.customer/system_location', 'locationChanged', { sessionId, location });
      }
    },
    push: async (payload, kind) => {
      const method = kind === 'opened' ? 'notificationOpened' : 'notificationReceived';
      await call('cn.kestrafe.customer/getui_push', method, payload);
    },
    back: async () => {
      await call('cn.kestrafe.customer/platform', 'back');
    },
    event: (channel, event) => incoming.event(channel, event),
    call,
    answer: (channel, method, value) => replaced.set(`${channel} ${method}`, () => value),
    fail: (channel, method, failure) =>
      replaced.set(`${channel} ${method}`, () => {
        if (failure === 'missing') throw new HostMethodMissing(channel, method);
        throw new HostError(failure.code, failure.message);
      }),
    restore: (channel, method) => replaced.delete(`${channel} ${method}`),
    calls: (channel, method) =>
      calls.filter(
        (made) => made.channel === (channel ?? made.channel) && made.method === (method ?? made.method),
      ),
  };

  return (channel, method, args) => {
    calls.push({ channel, method, args });
    return replaced.get(`${channel} ${method}`) ?? findAnswer(answers, channel, method);
  };
}

/** What a scene decides; the rest is the browser's to answer. */
function scriptedAnswers(
  scene: () => HostScene,
  change: (change: HostSceneChange) => void,
  tracking: Set<string>,
): Answers {
  return {
    'cn.kestrafe.customer/app_config': {
      getDeviceSystemInfo: () => ({ osName: 'Android', modelName: scene().device.model }),
      getDeviceBrand: () => scene().device,
    },
    'cn.kestrafe.customer/getui_push': {
      consumePendingNotificationOpen: () => {
        const { opened } = scene();
        change({ opened: null });
        return opened;
      },
      postWorkerOrderAlert: () => true,
    },
    'cn.kestrafe.customer/system_location': {
      // Measured just now, unless the test says when.
      getLocation: () => ({ timestampMillis: Date.now(), ...scene().location }),
      startTracking: ({ sessionId }) => void tracking.add(sessionId),
      stopTracking: ({ sessionId }) => void tracking.delete(sessionId),
      openLocationSettings: () => true,
    },
    'cn.kestrafe.customer/platform': {
      getSurroundings: () => surroundingsOf(scene()),
      getPermission: ({ permission }) => scene().permissions[permission],
      requestPermission: ({ permission }) => {
        const { permissions, whenAsked } = scene();
        if (permissions[permission] !== 'askable') return permissions[permission];
        change({ permissions: { [permission]: whenAsked[permission] } });
        return whenAsked[permission];
      },
      isLocationServiceEnabled: () => scene().locationService,
      openSettings: () => true,
      openLink: () => true,
      getInstalledMaps: () => scene().maps,
      moveToBackground: () => undefined,
      exit: () => undefined,
      getDeviceInfo: () => scene().device,
      wrapKey: async ({ key }) => {
        const iv = crypto.getRandomValues(new Uint8Array(12));
        const sealed = await crypto.subtle.encrypt(
          { name: 'AES-GCM', iv },
          await storeKey(scene()),
          new Uint8Array(key),
        );
        return new Uint8Array([...iv, ...new Uint8Array(sealed)]);
      },
      unwrapKey: async ({ wrapped }) => {
        const [iv, sealed] = [new Uint8Array(wrapped.slice(0, 12)), new Uint8Array(wrapped.slice(12))];
        const opening = crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await storeKey(scene()), sealed);
        return opening.then(
          (key) => new Uint8Array(key),
          () => null,
        );
      },
    },
  };
}

async function storeKey({ keyStore }: HostScene): Promise<CryptoKey> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(keyStore));
  return crypto.subtle.importKey('raw', digest, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

function changed(scene: HostScene, change: HostSceneChange): HostScene {
  return {
    ...scene,
    ...change,
    permissions: { ...scene.permissions, ...change.permissions },
    whenAsked: { ...scene.whenAsked, ...change.whenAsked },
  };
}

function surroundingsOf({ lifecycle, safeArea, keyboardInset, textScale }: HostScene): Surroundings {
  return { lifecycle, safeArea, keyboardInset, textScale };
}
