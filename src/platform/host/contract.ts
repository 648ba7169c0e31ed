/**
 * Everything that the app and its host say to each other, channel by channel.
 *
 * `HostCalls` are calls from the app to the host, `AppCalls` come from the host, `HostEvents` are sent by the
 * host to whoever listens. A method takes one record of arguments or none. Bytes travel as `Uint8Array`; where
 * a host may have nothing to say, the answer is `null`.
 *
 * The types say what a sound host answers. Whoever reads an answer whose details matter still checks it: the
 * host is built and updated apart from this bundle.
 */
export type HostCalls = {
  'cn.kestrafe.customer/privacy_consent': {
    isAccepted(): boolean | null;
    accept(): boolean | null;
  };

  'cn.kestrafe.customer/app_config': {
    /** The keys in use are `osName`, `osVersion` and `modelName`; a host may answer more. */
    getDeviceSystemInfo(): Readonly<Record<string, unknown>> | null;
    getDeviceBrand(): { readonly manufacturer?: string; readonly brand?: string } | null;
  };

  /** While a person picks media for a chat, the host may show covers before the files are ready. */
  'cn.kestrafe.customer/chat_album': {
    observe(args: { readonly requestId: string }): void;
    finish(args: { readonly requestId: string }): void;
  };

  'cn.kestrafe.customer/photo_library': {
    /** Fails with `PERMISSION_DENIED`, `INVALID_IMAGE`, or `SCREENSHOT_REQUIRED` where the system saves none. */
    saveImage(args: { readonly bytes: Uint8Array }): void;
  };

  'cn.kestrafe.customer/image_encoder': {
    encodeJpeg(args: {
      readonly bytes: Uint8Array;
      readonly maximumDimension: number;
      readonly quality: number;
      readonly purpose: 'general';
    }): Uint8Array | null;
  };

  'cn.kestrafe.customer/getui_push': {
    isConfigured(): boolean | null;
    /** The push token of this device. */
    initialize(): string | null;
    /** The payload of the notification whose opening started the app. */
    consumePendingNotificationOpen(): PushPayload | null;
    setBadge(args: { readonly count: number }): void;
    resetBadge(): void;
    postWorkerOrderAlert(args: {
      readonly eventId: string;
      readonly orderId: string;
      readonly type: string;
      readonly expiresAtMs: number;
      readonly title: string;
      readonly body: string;
    }): boolean | null;
  };

  /** Chat alerts; the channel keeps its name on Android too. */
  'cn.kestrafe.customer/apns_push': {
    setVisibleConversation(args: { readonly conversationId: string | null }): void;
    /** False: the host has alerted for this message already. */
    claimChatMessageAlert(args: { readonly messageId: string }): boolean | null;
    setChatIncomingSoundEnabled(args: { readonly enabled: boolean }): void;
  };

  'cn.kestrafe.customer/one_click_login': {
    initialize(): void;
    prefetch(): void;
    isAvailable(): boolean | null;
    /** The carrier's token for the number of the SIM card in use. */
    getLoginToken(): string | null;
  };

  'cn.kestrafe.corvane/wechat_open_sdk/methods': {
    isWechatInstalled(): boolean | null;
    /**
     * Fails with `CANCELLED` when the person turns back, also when they merely return to the app and WeChat never calls
     * it back: until there is an answer, no other way to sign in can begin.
     */
    authorize(args: { readonly state: string }): { readonly state?: string; readonly code?: string } | null;
    launchMiniProgram(args: {
      readonly userName: string;
      readonly path: string;
      readonly environment: 'RELEASE' | 'TEST' | 'PREVIEW';
    }): WechatAnswer | null;
    shareImage(args: {
      readonly imageData: Uint8Array;
      readonly scene: 'SESSION' | 'TIMELINE';
    }): WechatAnswer | null;
    shareWebpage(args: {
      readonly url: string;
      readonly title: string;
      readonly description: string;
      readonly thumbnail: Uint8Array;
    }): WechatAnswer | null;
  };

  'cn.kestrafe.customer/system_location': {
    getLocation(args: LocationRequest): LocationFix | null;
    cancelRequest(args: { readonly requestId: string }): void;
    /**
     * Sends `locationChanged` until `stopTracking`, behind a notification while the app is out of sight. The page must go
     * on running then: don't pause the WebView or its timers. When it can't go on, the last fix is `terminal`.
     */
    startTracking(args: { readonly sessionId: string }): void;
    stopTracking(args: { readonly sessionId: string }): void;
    openLocationSettings(): boolean | null;
  };

  /** What no named channel covers. */
  'cn.kestrafe.customer/platform': {
    getSurroundings(): Surroundings;

    getPermission(args: { readonly permission: Permission }): HostPermissionState;
    /** Shows the system's question when the state is `askable`, and answers the state afterwards. */
    requestPermission(args: { readonly permission: Permission }): HostPermissionState;
    /** Whether the person has refused before, so that the system advises to explain before asking again. */
    isPermissionExplanationAdvised(args: { readonly permission: Permission }): boolean;
    isLocationServiceEnabled(): boolean;
    /** Opens a page of the system's settings and answers whether it opened. */
    openSettings(args: { readonly page: SettingsPage }): boolean;

    /** Hands a link to the system (`https`, `tel`, `mailto`, an app's own scheme); false when nobody took it. */
    openLink(args: { readonly url: string }): boolean;
    getInstalledMaps(): readonly MapApp[];
    /** The text on the clipboard: a WebView doesn't let the page read it. */
    readClipboard(): string | null;

    /** The app steps back and stays alive, as after the home button. */
    moveToBackground(): void;
    /** The app ends. */
    exit(): void;

    /**
     * Encrypts a key of the app with one that never leaves the phone's key store (on Android an AES-GCM key of the
     * `AndroidKeyStore` that asks for no fingerprint). Null where there is no key store.
     */
    wrapKey(args: { readonly key: Uint8Array }): Uint8Array | null;
    /**
     * The key again. Null says that this key store can never open it, as after a copy to another phone: the app then
     * begins again. Whatever may pass is an error instead.
     */
    unwrapKey(args: { readonly wrapped: Uint8Array }): Uint8Array | null;

    getPackageInfo(): PackageInfo;
    getDeviceInfo(): DeviceInfo;
    /** The colour of the clock and the icons in the transparent system bars. */
    setSystemBars(args: { readonly icons: 'dark' | 'light' }): void;

    openWebView(args: WebViewRequest): void;
    /** Moves a web view, or hides it while a dialog of the page must be seen: it lies above the page. */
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

export type AppCalls = {
  'cn.kestrafe.customer/chat_album': {
    /** A small picture of what was picked at that place. */
    thumbnail(args: { readonly requestId: string; readonly index: number; readonly bytes: Uint8Array }): void;
    videoSelected(args: { readonly requestId: string; readonly index: number }): void;
  };
  'cn.kestrafe.customer/getui_push': {
    deviceTokenAvailable(token: string): void;
    notificationReceived(payload: PushPayload): void;
    notificationOpened(payload: PushPayload): void;
  };
  'cn.kestrafe.customer/system_location': {
    locationChanged(args: { readonly sessionId: string; readonly location: LocationFix }): void;
  };
  'cn.kestrafe.customer/platform': {
    /** The back button. While nobody handles it, the host moves the app to the background itself. */
    back(): void;
  };
};

export type HostEvents = {
  /** The network is back. The payload says nothing. */
  'cn.kestrafe.customer/network_recovery': unknown;
  'cn.kestrafe.corvane/wechat_open_sdk/events': Readonly<Record<string, unknown>>;
  /** Sent whole whenever one of its values changes. */
  'cn.kestrafe.customer/platform/surroundings': Surroundings;
  'cn.kestrafe.customer/platform/web_view': WebViewEvent;
};

/** A notification's payload: a record, or the same as JSON text. */
export type PushPayload = string | Readonly<Record<string, unknown>>;

export type WechatAnswer = { readonly accepted?: boolean };

/** `inactive`: seen, but something of the system lies above; `paused`: out of sight. */
export type LifecycleState = 'resumed' | 'inactive' | 'paused';

/** What the phone says about the place it gives the app; lengths in CSS pixels. */
export type Surroundings = {
  readonly lifecycle: LifecycleState;
  readonly safeArea: { readonly top: number; readonly bottom: number };
  /** How much of the page the keyboard covers, counted from the page's lower edge. */
  readonly keyboardInset: number;
  /** The person's text size, 1 for the usual one. */
  readonly textScale: number;
};

export type Permission = 'location' | 'camera' | 'microphone' | 'notifications';

/** `denied`: for good; only the system's settings can change it. */
export type HostPermissionState = 'granted' | 'askable' | 'denied';

export type SettingsPage = 'app' | 'notifications' | 'location';

export type MapApp = 'amap' | 'baidu' | 'tencent';

export type PackageInfo = { readonly versionName: string; readonly buildNumber: string };

export type DeviceInfo = {
  readonly brand: string;
  readonly manufacturer: string;
  readonly model: string;
  readonly androidRelease: string;
};

export type LocationRequest = {
  readonly requestId: string;
  readonly timeoutMillis: number;
  readonly locationTimeoutSeconds: number;
  readonly reGeocodeTimeoutSeconds: number;
  readonly requestAddress: boolean;
  readonly precise: boolean;
  readonly allowCache: boolean;
  readonly waitForLatestWifi: boolean;
  readonly sensorEnabled: boolean;
  readonly retryTransientFailure: boolean;
  readonly desiredAccuracyMeters?: number;
};

export type LocationFix = {
  /** 0 or absent on success. */
  readonly errorCode?: number;
  readonly errorInfo?: string;
  readonly isMocked?: boolean;
  readonly coordType?: string;
  readonly latitude?: number;
  readonly longitude?: number;
  readonly accuracy?: number;
  readonly timestampMillis?: number;
  readonly aoiName?: string;
  readonly poiName?: string;
  readonly province?: string;
  readonly provinceCode?: string;
  readonly city?: string;
  readonly cityCode?: string;
  readonly district?: string;
  readonly districtCode?: string;
  readonly formattedAddress?: string;
  /** Tracking only: the host has ended the session. */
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
 * A web view of its own, with its own storage. It may go to the sites of `allowed`, without a user name in the
 * address. Anything else it cancels and reports as `blocked`; the page then decides what becomes of the link.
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
