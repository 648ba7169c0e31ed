import type { Answer, Answers } from './answers.ts';
import { findAnswer } from './answers.ts';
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
  LifecycleState,
  LocationFix,
  MapApp,
  Permission,
  PermissionState,
  PushPayload,
  Surroundings,
} from './contract.ts';
import { HostError, HostMethodMissing } from './host.ts';
import type { Incoming } from './incoming.ts';

/** What a test says about the phone. Whatever it leaves out, the browser answers. */
export type HostScene = Surroundings & {
  readonly permissions: Readonly<Record<Permission, PermissionState>>;
  /** What the person answers when an `askable` permission is asked for. */
  readonly whenAsked: Readonly<Record<Permission, PermissionState>>;
  readonly locationService: boolean;
  readonly location: LocationFix;
  readonly device: DeviceInfo;
  readonly maps: readonly MapApp[];
  /** The notification that started the app. */
  readonly opened: PushPayload | null;
};

export type RecordedCall = {
  readonly channel: string;
  readonly method: string;
  readonly args: readonly unknown[];
};

type Failure = 'missing' | { readonly code: string; readonly message?: string };

/**
 * Plays the phone in a test. The page has it as `window.__host` when the test has put a `window.__hostScene`
 * there before the page started, as Playwright's `addInitScript` does. No link, message or stored value can do
 * that, and a page inside a native host never comes here.
 */
export type HostScript = {
  /** Changes the scene; the app hears of new surroundings at once. */
  set(change: Partial<HostScene>): void;
  /** A new fix: the answer from now on, and told to every tracking session. */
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
  /** Lets a method fail from now on, until `answer` or `restore`. */
  fail<C extends HostChannel>(channel: C, method: HostMethod<C>, failure: Failure): void;
  restore<C extends HostChannel>(channel: C, method: HostMethod<C>): void;
  /** The calls that the app has made, oldest first. */
  calls(channel?: HostChannel, method?: string): readonly RecordedCall[];
  /** For the host itself: the scripted answer to a call, if there is one. Records the call. */
  answerTo(channel: string, method: string, args: readonly unknown[]): Answer | undefined;
};

declare global {
  interface Window {
    __hostScene?: Partial<HostScene>;
    __host?: HostScript;
  }
}

const everywhere = <T>(value: T): Record<Permission, T> => ({
  location: value,
  camera: value,
  microphone: value,
  notifications: value,
});

const usualScene: HostScene = {
  lifecycle: 'resumed' satisfies LifecycleState,
  safeArea: { top: 0, bottom: 0 },
  keyboardInset: 0,
  textScale: 1,
  permissions: everywhere('askable'),
  whenAsked: everywhere('granted'),
  locationService: true,
  location: { errorCode: 1, errorInfo: 'The test has set no location' },
  device: { brand: 'OPPO', manufacturer: 'OPPO', model: 'Browser', androidRelease: '14' },
  maps: ['amap'],
  opened: null,
};

export function scriptedHost(incoming: Incoming): HostScript | undefined {
  const wanted = globalThis.window?.__hostScene;
  if (wanted === undefined) return undefined;
  const script = makeScript(incoming, { ...usualScene, ...wanted });
  window.__host = script;
  return script;
}

function makeScript(incoming: Incoming, initial: HostScene): HostScript {
  let scene = initial;
  const tracking = new Set<string>();
  const calls: RecordedCall[] = [];
  const replaced = new Map<string, Answer>();

  const surroundings = (): Surroundings => {
    const { lifecycle, safeArea, keyboardInset, textScale } = scene;
    return { lifecycle, safeArea, keyboardInset, textScale };
  };

  const answers: Answers = {
    'cn.kestrafe.customer/app_config': {
      getDeviceSystemInfo: () => ({ osName: 'Android', modelName: scene.device.model }),
      getDeviceBrand: () => scene.device,
    },
    'cn.kestrafe.customer/getui_push': {
      consumePendingNotificationOpen: () => {
        const { opened } = scene;
        scene = { ...scene, opened: null };
        return opened;
      },
      postWorkerOrderAlert: () => true,
    },
    'cn.kestrafe.customer/system_location': {
      getLocation: () => scene.location,
      startTracking: ({ sessionId }) => void tracking.add(sessionId),
      stopTracking: ({ sessionId }) => void tracking.delete(sessionId),
      openLocationSettings: () => true,
    },
    'cn.kestrafe.customer/platform': {
      getSurroundings: surroundings,
      getPermission: ({ permission }) => scene.permissions[permission],
      requestPermission: ({ permission }) => {
        if (scene.permissions[permission] === 'askable') {
          const permissions = { ...scene.permissions, [permission]: scene.whenAsked[permission] };
          scene = { ...scene, permissions };
        }
        return scene.permissions[permission];
      },
      isLocationServiceEnabled: () => scene.locationService,
      openSettings: () => true,
      openLink: () => true,
      getInstalledMaps: () => scene.maps,
      moveToBackground: () => undefined,
      exit: () => undefined,
      getDeviceInfo: () => scene.device,
    },
  };

  const call: HostScript['call'] = (channel, method, ...args) => incoming.call(channel, method, args);

  return {
    set: (change) => {
      scene = { ...scene, ...change };
      incoming.event('cn.kestrafe.customer/platform/surroundings', surroundings());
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
        (made) =>
          (channel === undefined || made.channel === channel) &&
          (method === undefined || made.method === method),
      ),
    answerTo: (channel, method, args) => {
      calls.push({ channel, method, args });
      return replaced.get(`${channel} ${method}`) ?? findAnswer(answers, channel, method);
    },
  };
}
