/**
 * Everything that the app and its host say to each other, channel by channel. Whoever writes a host reads this and
 * the description of `webview-host.ts`; what the app insists on stands next to each method.
 *
 * `HostCalls` are calls from the app to the host, `AppCalls` come from the host, `HostEvents` are sent by the host to
 * whoever listens. A method takes one record of arguments or none. Bytes travel as `Uint8Array`; where a host may
 * have nothing to say, the answer is `null`. Moments are milliseconds since 1970 by the phone's clock.
 *
 * The app starts with no more than `privacy_consent`, `getSurroundings`, `wrapKey` and `unwrapKey`; without
 * `getPackageInfo` and `getDeviceInfo` it has neither chats nor posts. A host may leave out anything else, which
 * costs what it is for.
 *
 * What can't be done is answered by an error. Its code says what the app does next: the codes that it knows stand
 * next to the method, and all others lead to a general text. Of `system_location` and `wechat_open_sdk` people read
 * the message itself, if it is Chinese: write one for them, or none. Any other message, such as an exception's, is
 * never shown.
 *
 * Every call ends. `answerLimits` below say how long the app waits for an answer, and which methods may wait for a
 * person. After that the call has failed for the app, and what is answered later is dropped. It may still have taken
 * effect: where something could go on, such as a tracking, the app then asks for its end.
 *
 * The types say what a sound host answers. Whoever reads an answer whose details matter still checks it: the host is
 * built and updated apart from this bundle.
 */
export type HostCalls = {
  /**
   * Until `accept`, start nothing that collects or sends: no push service, no carrier's or other SDK, no statistics.
   */
  'cn.kestrafe.customer/privacy_consent': {
    /** Asked at every start. */
    isAccepted(): boolean | null;
    /** True once it is stored for good. Any other answer keeps the person out. */
    accept(): boolean | null;
  };

  'cn.kestrafe.customer/app_config': {
    /** What the phone knows of itself beyond `getDeviceInfo`. */
    getDeviceSystemInfo(): DeviceSystemInfo | null;
    /** As in `getDeviceInfo`. Without an answer no permission can be asked for: some makers want reasons shown. */
    getDeviceBrand(): { readonly manufacturer?: string; readonly brand?: string } | null;
  };

  /**
   * While a person picks media for a chat, the host may show covers before the files are ready. One that makes none
   * leaves the channel out.
   */
  'cn.kestrafe.customer/chat_album': {
    /** The file chooser opens next. Send `thumbnail` and `videoSelected` for what is picked there, with this id. */
    observe(args: { readonly requestId: string }): void;
    /** The page has the files, or nothing was picked. */
    finish(args: { readonly requestId: string }): void;
  };

  'cn.kestrafe.customer/photo_library': {
    /** A JPEG, PNG or WebP of up to 10 MB, as its first bytes tell. The codes are those of `PhotoLibraryFailure`. */
    saveImage(args: { readonly bytes: Uint8Array }): void;
  };

  'cn.kestrafe.customer/image_encoder': {
    /**
     * Turns a HEIC photo, which no WebView can read, into a JPEG: upright, and without the metadata that tell where
     * it was taken. Not needed if the file chooser hands over a JPEG in its place.
     */
    encodeJpeg(args: {
      readonly bytes: Uint8Array;
      /** In pixels. A larger picture is scaled down to fit into this square. */
      readonly maximumDimension: number;
      /** From 0 to 100. */
      readonly quality: number;
      readonly purpose: 'general';
    }): Uint8Array | null;
  };

  /**
   * While somebody is signed in, the app calls `consumePendingNotificationOpen` and `isConfigured` at once, and then
   * `initialize`: after the start, after the sign-in and whenever the person returns to the app.
   */
  'cn.kestrafe.customer/getui_push': {
    /** Without `true` there are no pushes, and `initialize` isn't called. */
    isConfigured(): boolean | null;
    /**
     * Starts the push service once. The push token of this device, or null if it comes later by
     * `deviceTokenAvailable`.
     */
    initialize(): string | null;
    /**
     * The payload of the notification whose tap started the app, once; null from then on. A host may as well report
     * that tap by `notificationOpened`, but not by both.
     */
    consumePendingNotificationOpen(): PushPayload | null;
    /** The number on the app's icon; 0 for none. */
    setBadge(args: { readonly count: number }): void;
    resetBadge(): void;
    /**
     * Shows a notification at once, with sound: a technician has seconds to take an order. True only if it shows: the
     * backend then takes them for alerted. Its tap is reported by `notificationOpened` with `{type: 'ORDER_CHANGED',
     * orderId, targetMode: 'WORKER'}`.
     */
    postWorkerOrderAlert(args: {
      readonly eventId: string;
      readonly orderId: string;
      /** `ORDER_NEW` or `ORDER_CANCELLED_BY_CUSTOMER`. */
      readonly type: string;
      /** Up to 2 s from now. After that, show nothing and answer false. */
      readonly expiresAtMs: number;
      readonly title: string;
      readonly body: string;
    }): boolean | null;
  };

  /** Chat alerts; the channel keeps its name on Android too. */
  'cn.kestrafe.customer/apns_push': {
    /** Show no notifications of this conversation: the person reads it. Null: they see none, or not the app. */
    setVisibleConversation(args: { readonly conversationId: string | null }): void;
    /**
     * The app is about to make its own sound for this message. False: the host has alerted for it already. Any other
     * answer gives it to the app, and the host stays silent.
     */
    claimChatMessageAlert(args: { readonly messageId: string }): boolean | null;
    /** Whether notifications of chats may make a sound. Sent at every start and when the person changes it. */
    setChatIncomingSoundEnabled(args: { readonly enabled: boolean }): void;
  };

  /**
   * The carrier confirms the number of the SIM card in use. A sign-in calls `initialize`, `isAvailable`,
   * `initialize`, `prefetch` and `getLoginToken`, each after the answer to the one before. The codes are those of
   * `OneClickLoginFailure`. A host has all four methods or none.
   */
  'cn.kestrafe.customer/one_click_login': {
    /** Sets the SDK up; nothing to do the second time. */
    initialize(): void;
    /**
     * Prepares the carrier's page, so that it opens at once. Of its errors only `IN_PROGRESS`, `CANCELLED` and
     * `CONFIG_MISSING` end the sign-in.
     */
    prefetch(): void;
    /** False: there is no SIM card, or no mobile data. */
    isAvailable(): boolean | null;
    /** Shows the carrier's page, closes it and answers its token. */
    getLoginToken(): string | null;
  };

  'cn.kestrafe.corvane/wechat_open_sdk/methods': {
    /** On Android, WeChat's package must stand under `<queries>` in the manifest. */
    isWechatInstalled(): boolean | null;
    /**
     * Both values are needed: the very `state` that was sent, and WeChat's `code`.
     *
     * Fails with `CANCELLED` when the person turns back, also when they merely return to the app and WeChat never
     * calls it back: until there is an answer, or for 15 s, no other way to sign in can begin.
     */
    authorize(args: { readonly state: string }): { readonly state?: string; readonly code?: string } | null;
    /**
     * Where people pay. Answer as soon as WeChat has taken the request, not when they are back: that is learned from
     * `lifecycle`, which must leave `resumed` within 10 s, and from a `WechatEvent`.
     */
    launchMiniProgram(args: {
      /** Begins with `gh_`. */
      readonly userName: string;
      readonly path: string;
      readonly environment: 'RELEASE' | 'TEST' | 'PREVIEW';
    }): WechatAnswer | null;
    shareImage(args: {
      /** A JPEG or PNG of up to 10 MB. */
      readonly imageData: Uint8Array;
      /** A chat, or the person's Moments. */
      readonly scene: 'SESSION' | 'TIMELINE';
    }): WechatAnswer | null;
    /** To a chat: a friend is asked to pay. */
    shareWebpage(args: {
      readonly url: string;
      readonly title: string;
      readonly description: string;
      /** A PNG of 5 KB. */
      readonly thumbnail: Uint8Array;
    }): WechatAnswer | null;
  };

  /** The app has asked for the permission before it calls any of these. */
  'cn.kestrafe.customer/system_location': {
    /**
     * One position. Several calls may run at once.
     *
     * Fails with `LOCATION_PRECISE_PERMISSION_REQUIRED` when a `precise` one is wanted and the person allows only a
     * rough one: the app then leads to the settings.
     */
    getLocation(args: LocationRequest): LocationFix | null;
    /** Nobody waits for that position any more. */
    cancelRequest(args: { readonly requestId: string }): void;
    /**
     * Sends `locationChanged` until `stopTracking`, behind a notification while the app is out of sight. The customer
     * sees where the technician is: send a precise position every 10 s, also when the phone lies still. The page must
     * go on running then: don't pause the WebView or its timers. When it can't go on, the last fix is `terminal`.
     *
     * A position proves that it has started, whatever the answer takes. Without one, a start that wasn't answered in time
     * is followed by `stopTracking` with the same id, and by a new start later.
     */
    startTracking(args: { readonly sessionId: string }): void;
    stopTracking(args: { readonly sessionId: string }): void;
    /** True if they opened. */
    openLocationSettings(): boolean | null;
  };

  /** What no named channel covers. */
  'cn.kestrafe.customer/platform': {
    /** Answer at once: nothing is drawn before. */
    getSurroundings(): Surroundings;

    getPermission(args: { readonly permission: Permission }): HostPermissionState;
    /**
     * Shows the system's question when the state is `askable`, and answers the state afterwards. Also when something
     * has interrupted the question: Android then reports a result without any permission in it.
     */
    requestPermission(args: { readonly permission: Permission }): HostPermissionState;
    /** Whether the person has refused before, so that the system advises to explain before asking again. */
    isPermissionExplanationAdvised(args: { readonly permission: Permission }): boolean;
    /** Whether the phone locates itself for any app at all. */
    isLocationServiceEnabled(): boolean;
    /** Opens a page of the system's settings and answers whether it opened. */
    openSettings(args: { readonly page: SettingsPage }): boolean;

    /**
     * Hands a link to the system and answers whether somebody took it: `https`, `tel` (the dialler, without calling),
     * `mailto`, `alipay`, `alipays` and those of `MapApp`.
     */
    openLink(args: { readonly url: string }): boolean;
    getInstalledMaps(): readonly MapApp[];
    /** The text on the clipboard: a WebView doesn't let the page read it. */
    readClipboard(): string | null;

    /** The app steps back and stays alive, as after the home button. */
    moveToBackground(): void;
    /** The app ends: the person doesn't accept the privacy policy. */
    exit(): void;

    /**
     * Encrypts a key of the app with one that never leaves the phone's key store (on Android an AES-GCM key of the
     * `AndroidKeyStore` that asks for no fingerprint). Null where there is no key store: whoever copies the app's
     * files can then read them.
     */
    wrapKey(args: { readonly key: Uint8Array }): Uint8Array | null;
    /**
     * The key again. Null says that this key store can never open it: its own key is gone or another one, as after a
     * copy to another phone. The app then throws away the session and whatever wasn't sent, and begins again. So
     * whatever may pass, such as a key store that is busy, is an error instead.
     */
    unwrapKey(args: { readonly wrapped: Uint8Array }): Uint8Array | null;

    getPackageInfo(): PackageInfo;
    getDeviceInfo(): DeviceInfo;
    /** The colour of the clock and the icons in the transparent system bars. */
    setSystemBars(args: { readonly icons: 'dark' | 'light' }): void;

    openWebView(args: WebViewRequest): void;
    /**
     * Moves a web view, or hides it while a dialog of the page must be seen: it lies above the page. This and the
     * next may come when there is none of that id, and change nothing then.
     */
    placeWebView(args: { readonly id: string; readonly frame: Frame; readonly visible: boolean }): void;
    closeWebView(args: { readonly id: string }): void;

    /** One GET without cookies that follows no redirect: for addresses whose every step must be checked. */
    fetchForeign(args: {
      readonly url: string;
      readonly timeoutMillis: number;
      /** A longer body fails with the code `TOO_LARGE`. */
      readonly maximumBytes: number;
    }): ForeignResponse;
  };
};

/** In milliseconds, or `person`: as long as it takes them. */
export type AnswerLimit = number | 'person';

/** For whatever isn't among `answerLimits`. */
export const usualAnswerMs = 8_000;

/**
 * Whoever waits for a person gives up once that person has looked at the app itself for this long: it is `resumed`,
 * and nothing of the host's lies above it.
 */
export const withPersonMs = 15_000;

/**
 * How long the app waits for an answer. A call whose arguments have a `timeoutMillis` ends a second after that.
 *
 * `person` are those that may show something in front of the app: a question, a page, another app. For as long as it
 * shows, `lifecycle` mustn't be `resumed`. On Android `onPause` and `onResume` tell that of other activities, also of
 * the system's questions, but not of a dialog that the host draws in its own.
 */
export const answerLimits = {
  // The page is empty until then.
  'cn.kestrafe.customer/privacy_consent': { isAccepted: 5_000, accept: 5_000 },
  'cn.kestrafe.customer/photo_library': { saveImage: 'person' },
  // A large photo on a slow phone.
  'cn.kestrafe.customer/image_encoder': { encodeJpeg: 60_000 },
  'cn.kestrafe.customer/getui_push': { initialize: 30_000 },
  // The carrier is asked over the mobile network.
  'cn.kestrafe.customer/one_click_login': {
    initialize: 15_000,
    isAvailable: 15_000,
    prefetch: 15_000,
    getLoginToken: 'person',
  },
  'cn.kestrafe.corvane/wechat_open_sdk/methods': {
    authorize: 'person',
    launchMiniProgram: 'person',
    shareImage: 'person',
    shareWebpage: 'person',
  },
  'cn.kestrafe.customer/system_location': { startTracking: 30_000, openLocationSettings: 'person' },
  'cn.kestrafe.customer/platform': {
    getSurroundings: 60_000,
    requestPermission: 'person',
    openSettings: 'person',
    openLink: 'person',
    readClipboard: 'person',
    openWebView: 30_000,
  },
} as const satisfies {
  readonly [C in HostChannel]?: { readonly [M in HostMethod<C>]?: AnswerLimit };
};

export type AppCalls = {
  'cn.kestrafe.customer/chat_album': {
    /** A small picture of what was picked at that place, counted from 0 in the order of the file chooser's answer. */
    thumbnail(args: { readonly requestId: string; readonly index: number; readonly bytes: Uint8Array }): void;
    /** A video takes a while. */
    videoSelected(args: { readonly requestId: string; readonly index: number }): void;
  };
  'cn.kestrafe.customer/getui_push': {
    /** The token has come, or is another one now. */
    deviceTokenAvailable(token: string): void;
    /** A push has come while the page runs, whether it shows a notification or not. */
    notificationReceived(payload: PushPayload): void;
    /**
     * The person has tapped a notification. Once `ready` was said, the app keeps it until it can open what it is
     * about.
     */
    notificationOpened(payload: PushPayload): void;
  };
  'cn.kestrafe.customer/system_location': {
    locationChanged(args: { readonly sessionId: string; readonly location: LocationFix }): void;
  };
  'cn.kestrafe.customer/platform': {
    /**
     * The back button or gesture. Where it leads out of the app, the page calls `moveToBackground`. While nobody
     * handles it (`missing`), the host moves the app to the background itself.
     */
    back(): void;
  };
};

export type HostEvents = {
  /** The network is back. The payload says nothing. What waits for it is sent at once. */
  'cn.kestrafe.customer/network_recovery': unknown;
  'cn.kestrafe.corvane/wechat_open_sdk/events': WechatEvent;
  /** Sent whole whenever one of its values changes. */
  'cn.kestrafe.customer/platform/surroundings': Surroundings;
  'cn.kestrafe.customer/platform/web_view': WebViewEvent;
};

export type PhotoLibraryFailure =
  | 'PERMISSION_DENIED'
  | 'INVALID_IMAGE'
  /** The system is too old to save any; people take a screenshot. */
  | 'SCREENSHOT_REQUIRED';

/** Result codes of the carrier's SDK, such as `600011`, may come as they are, but for the first two cases. */
export type OneClickLoginFailure =
  /** The person has closed the carrier's page. Nothing is said. */
  | 'CANCELLED'
  /** They want to use another number. The sign-in by SMS opens. */
  | 'SWITCH_PHONE'
  | 'IN_PROGRESS'
  | 'TIMEOUT'
  /** No SIM card, no mobile data, or a VPN in the way. */
  | 'ENV_UNAVAILABLE'
  /** The SDK's key is missing or wrong. */
  | 'CONFIG_MISSING';

/**
 * A notification's payload as the backend wrote it: a record, or the same as JSON text, also within the push
 * service's own `payload` or `transmission`. The app reads `type`, `orderId`, `conversationId`,
 * `supportConversationId`, `targetMode` and `pushDeliveryId`, all of them texts.
 */
export type PushPayload = string | Readonly<Record<string, unknown>>;

/** `accepted`: WeChat has opened with it. */
export type WechatAnswer = { readonly accepted?: boolean };

/** WeChat has called the app back. A value of another kind makes the whole event unreadable. */
export type WechatEvent = {
  /** A mini program has returned to the app, or has opened it; or nobody could read what came. */
  readonly type: 'MINI_PROGRAM_RESPONSE' | 'MINI_PROGRAM_REQUEST' | 'SDK_CALLBACK_INVALID';
  /** WeChat's `errCode`: 0 when all went well, -2 when the person turned back. */
  readonly errorCode?: number;
  /** Tells an answer to this payment from a late one to the last. */
  readonly receivedAtMillis?: number;
  /** What the mini program returned. */
  readonly extMsg?: string;
};

/**
 * `inactive`: seen, but something of the system lies above, such as its question for a permission; `paused`: out of
 * sight. The app takes the way back to `resumed` for the person's return from WeChat, Alipay or the settings.
 */
export type LifecycleState = 'resumed' | 'inactive' | 'paused';

/** What the phone says about the place it gives the app; lengths in CSS pixels. */
export type Surroundings = {
  readonly lifecycle: LifecycleState;
  /** What the system bars and the camera's cut-out cover. The page lies beneath them. */
  readonly safeArea: { readonly top: number; readonly bottom: number };
  /** How much of the page the keyboard covers, counted from the page's lower edge; 0 when it is closed. */
  readonly keyboardInset: number;
  /** The person's text size, 1 for the usual one. */
  readonly textScale: number;
};

export type Permission = 'location' | 'camera' | 'microphone' | 'notifications';

/**
 * `denied`: for good; only the system's settings can change it. Android doesn't tell that from a question that was
 * never asked: remember that it was. A rough location is `granted`, too.
 */
export type HostPermissionState = 'granted' | 'askable' | 'denied';

export type SettingsPage = 'app' | 'notifications' | 'location';

/**
 * Their links begin with `androidamap:`, `baidumap:` and `qqmap:`. On Android these must stand under `<queries>` in
 * the manifest, or no map is ever found.
 */
export type MapApp = 'amap' | 'baidu' | 'tencent';

export type PackageInfo = {
  /** Up to 32 characters. */
  readonly versionName: string;
  /** A whole number from 1, in digits (on Android the `versionCode`). */
  readonly buildNumber: string;
};

/** On Android as `Build` has them: the backend switches features by the maker. */
export type DeviceInfo = {
  readonly brand: string;
  readonly manufacturer: string;
  readonly model: string;
  readonly androidRelease: string;
};

export type DeviceSystemInfo = {
  /** `HarmonyOS`, or nothing for Android. */
  readonly osName?: string;
  /** Of HarmonyOS. */
  readonly osVersion?: string;
  /** The name that the phone is sold under. */
  readonly modelName?: string;
};

/** From `waitForLatestWifi` on, all are hints for location SDKs that know such a setting. */
export type LocationRequest = {
  readonly requestId: string;
  /** Answer within this time. A second later nobody waits any more. */
  readonly timeoutMillis: number;
  /** Else a rough position will do, such as the network's. */
  readonly precise: boolean;
  /** The best position so far is wanted after this time. */
  readonly locationTimeoutSeconds: number;
  /** Good enough to answer before that time. Where it is 30, the app refuses a worse one. */
  readonly desiredAccuracyMeters?: number;
  /** Whether the phone's last position will do; that one, too, is no older than `longestFixAgeMs`. */
  readonly allowCache: boolean;
  readonly waitForLatestWifi: boolean;
  readonly sensorEnabled: boolean;
  readonly retryTransientFailure: boolean;
  /** The backend finds the address: look up none. */
  readonly requestAddress: boolean;
  readonly reGeocodeTimeoutSeconds: number;
};

/** An older position is refused. */
export const longestFixAgeMs = 30_000;

/** Where the phone is: all of these, or the position is refused. Address fields of an SDK are left out. */
export type MeasuredPosition = {
  /** As the phone's own location service measures. Convert nothing: the backend does. */
  readonly coordType: 'WGS84';
  /** In degrees. */
  readonly latitude: number;
  readonly longitude: number;
  /** In metres. */
  readonly accuracy: number;
  /** When it was measured, by the clock and not since the phone's start. */
  readonly timestampMillis: number;
};

/** A `MeasuredPosition`, or why there is none. */
export type LocationFix = Partial<MeasuredPosition> & {
  /** 0 or absent on success; any other whole number is a failure. */
  readonly errorCode?: number;
  /** Why there is no position, or no further one. People read it if it is Chinese. */
  readonly errorInfo?: string;
  /** An app has made the position up. It is refused, and people are told why. */
  readonly isMocked?: boolean;
  /** Tracking only: the host has ended the session. Needs no position. */
  readonly terminal?: boolean;
};

/** A place on the page in CSS pixels. */
export type Frame = {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
};

/**
 * A web view of its own, with its own storage and without the bridge. It may go to the sites of `allowed`, without a
 * user name in the address. Anything else it cancels and reports as `blocked`; the page then decides what becomes of
 * the link. On Android, `shouldOverrideUrlLoading` sees no POST: check those in `shouldInterceptRequest`.
 */
export type WebViewRequest = {
  readonly id: string;
  readonly url: string;
  readonly frame: Frame;
  /** A hidden one loads too. */
  readonly visible: boolean;
  readonly javaScript: boolean;
  readonly allowed: readonly AllowedSite[];
};

/** `https://pay.test` names scheme, host and port; sub-domains have the same scheme and port. */
export type AllowedSite = { readonly origin: string; readonly subdomains: boolean };

export type WebViewEvent = { readonly id: string } & (
  | { readonly type: 'loaded' }
  /** The main document failed; `status` when a server answered. */
  | { readonly type: 'failed'; readonly status?: number }
  /** Links to apps, such as `alipays:` and `intent:`, come as they are written. */
  | { readonly type: 'blocked'; readonly url: string; readonly mainFrame: boolean }
);

export type ForeignResponse = {
  readonly status: number;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array;
};

export type HostChannel = keyof HostCalls;
export type HostMethod<C extends HostChannel> = keyof HostCalls[C] & string;
export type AppChannel = keyof AppCalls;
export type AppMethod<C extends AppChannel> = keyof AppCalls[C] & string;
export type EventChannel = keyof HostEvents;

export type ArgumentsOf<F> = F extends (...args: infer A) => unknown ? A : never;
export type AnswerOf<F> = F extends (...args: never) => infer R ? R : never;
