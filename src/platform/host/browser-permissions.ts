import type { HostPermissionState, Permission } from './contract.ts';

const names = {
  location: 'geolocation',
  camera: 'camera',
  microphone: 'microphone',
  notifications: 'notifications',
} as const;

export async function getBrowserPermission(permission: Permission): Promise<HostPermissionState> {
  const status = await navigator.permissions.query({ name: names[permission] as PermissionName });
  return ({ granted: 'granted', denied: 'denied', prompt: 'askable' } as const)[status.state];
}

/** The web asks when a feature is first used, so each is used for a moment. */
export async function requestBrowserPermission(permission: Permission): Promise<HostPermissionState> {
  const isAskable = (await getBrowserPermission(permission)) === 'askable';
  const answer = isAskable && (await ask[permission]().catch(() => undefined));
  // Who allows it only this once in Firefox is `askable` still.
  return answer === 'granted' ? answer : getBrowserPermission(permission);
}

const ask: Record<Permission, () => Promise<string>> = {
  location: () =>
    new Promise((resolve, reject) => {
      navigator.geolocation.getCurrentPosition(() => resolve('granted'), reject);
    }),
  camera: () => useBriefly({ video: true }),
  microphone: () => useBriefly({ audio: true }),
  notifications: () => Notification.requestPermission(),
};

async function useBriefly(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
  return 'granted';
}
