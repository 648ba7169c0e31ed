import type { Answers } from './answers.ts';
import { leavePage } from './browser-back.ts';
import { acceptConsent, isConsentAccepted } from './browser-consent.ts';
import { keyboardInset, watchKeyboard } from './browser-keyboard.ts';
import { browserLocation } from './browser-location.ts';
import { getBrowserPermission, requestBrowserPermission } from './browser-permissions.ts';
import { browserWebViews } from './browser-web-views.ts';
import { browserWechat } from './browser-wechat.ts';
import type { DeviceInfo, ForeignResponse, Surroundings } from './contract.ts';
import { HostError } from './host.ts';
import type { Incoming } from './incoming.ts';

/** A phone's brand: the backend switches features by it. */
export const browserDevice: DeviceInfo = {
  brand: 'OPPO',
  manufacturer: 'OPPO',
  model: 'Browser',
  androidRelease: '14',
};

const surroundingsEvents = 'cn.kestrafe.customer/platform/surroundings';

/** Each answer by the web's own means; what only a phone has answers as if the person had agreed. */
export function browserAnswers(incoming: Incoming): Answers {
  watchSurroundings(incoming);
  return {
    'cn.kestrafe.customer/privacy_consent': {
      isAccepted: isConsentAccepted,
      accept: acceptConsent,
    },
    'cn.kestrafe.customer/app_config': {
      getDeviceSystemInfo: () => ({ osName: 'Android', modelName: 'Browser' }),
      getDeviceBrand: () => browserDevice,
    },
    'cn.kestrafe.customer/photo_library': { saveImage: ({ bytes }) => download(bytes) },
    'cn.kestrafe.customer/getui_push': {
      isConfigured: () => true,
      initialize: () => 'browser-push-token',
      consumePendingNotificationOpen: () => null,
      setBadge: ({ count }) => navigator.setAppBadge?.(count),
      resetBadge: () => navigator.clearAppBadge?.(),
      postWorkerOrderAlert: ({ title, body }) => {
        if (Notification.permission !== 'granted') return false;
        new Notification(title, { body });
        return true;
      },
    },
    'cn.kestrafe.customer/apns_push': {
      setVisibleConversation: () => undefined,
      claimChatMessageAlert: () => true,
      setChatIncomingSoundEnabled: () => undefined,
    },
    'cn.kestrafe.customer/one_click_login': {
      initialize: () => undefined,
      prefetch: () => undefined,
      isAvailable: () => true,
      getLoginToken: () => 'browser-carrier-token',
    },
    'cn.kestrafe.corvane/wechat_open_sdk/methods': browserWechat(incoming, (lifecycle) => {
      // A phone that a test plays has surroundings of its own.
      if (window.__host) window.__host.set({ lifecycle });
      else incoming.event(surroundingsEvents, { ...surroundings(), lifecycle });
    }),
    'cn.kestrafe.customer/system_location': browserLocation(incoming),
    'cn.kestrafe.customer/platform': {
      getSurroundings: surroundings,
      getPermission: ({ permission }) => getBrowserPermission(permission),
      requestPermission: ({ permission }) => requestBrowserPermission(permission),
      isPermissionExplanationAdvised: () => false,
      isLocationServiceEnabled: () => 'geolocation' in navigator,
      openSettings: () => false,
      openLink: ({ url }) => openLink(url),
      getInstalledMaps: () => [],
      readClipboard: () => navigator.clipboard.readText(),
      moveToBackground: leavePage,
      exit: () => {
        window.close();
        // Only a window that a script opened can be closed by one.
        location.replace('about:blank');
      },
      wrapKey: () => null,
      unwrapKey: () => null,
      getPackageInfo: () => ({ versionName: '1.0.0', buildNumber: '1' }),
      getDeviceInfo: () => browserDevice,
      setSystemBars: () => undefined,
      ...browserWebViews(incoming),
      fetchForeign: ({ url, timeoutMillis, maximumBytes }) => fetchForeign(url, timeoutMillis, maximumBytes),
    },
  };
}

function surroundings(): Surroundings {
  return {
    lifecycle: document.visibilityState === 'hidden' ? 'paused' : 'resumed',
    safeArea: { top: 0, bottom: 0 },
    keyboardInset: keyboardInset(),
    textScale: 1,
  };
}

function watchSurroundings(incoming: Incoming): void {
  if (typeof window === 'undefined') return;
  const tell = () => incoming.event(surroundingsEvents, surroundings());
  document.addEventListener('visibilitychange', tell);
  // A phone that a test plays has a keyboard of its own.
  if (!window.__hostScene) watchKeyboard(tell);
  window.addEventListener('online', () => incoming.event('cn.kestrafe.customer/network_recovery', null));
}

function openLink(url: string): boolean {
  const link = Object.assign(document.createElement('a'), { href: url, target: '_blank', rel: 'noopener' });
  const known = ['https:', 'http:', 'tel:', 'mailto:'].includes(link.protocol);
  if (known) link.click();
  return known;
}

function download(image: Uint8Array): void {
  const isPng = image[0] === 0x89;
  const url = URL.createObjectURL(new Blob([new Uint8Array(image)]));
  Object.assign(document.createElement('a'), {
    href: url,
    download: isPng ? '图片.png' : '图片.jpg',
  }).click();
  // The browser reads it a moment later.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

/** A browser hides redirects and most foreign answers from scripts, so the page's own site fetches for it. */
async function fetchForeign(url: string, timeout: number, maximumBytes: number): Promise<ForeignResponse> {
  const signal = AbortSignal.timeout(timeout);
  const answer = await fetch(`/foreign?${new URLSearchParams({ url })}`, { signal }).catch((error) => {
    throw new HostError(signal.aborted ? 'TIMEOUT' : 'NETWORK', String(error));
  });
  const status = answer.headers.get('foreign-status');
  if (status === null) throw new HostError('NETWORK', 'This site fetches nothing from others');
  const body = new Uint8Array(await answer.arrayBuffer());
  if (body.length > maximumBytes) throw new HostError('TOO_LARGE');
  const location = answer.headers.get('foreign-location');
  const headers = { ...Object.fromEntries(answer.headers), ...(location && { location }) };
  return { status: Number(status), headers, body };
}
