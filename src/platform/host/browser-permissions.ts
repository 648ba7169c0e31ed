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
  if ((await getBrowserPermission(permission)) === 'askable') await ask[permission]().catch(() => undefined);
  return getBrowserPermission(permission);
}

const ask: Record<Permission, () => Promise<unknown>> = {
  location: () => new Promise((done) => navigator.geolocation.getCurrentPosition(done, done)),
  camera: () => useBriefly({ video: true }),
  microphone: () => useBriefly({ audio: true }),
  notifications: () => Notification.requestPermission(),
};

async function useBriefly(constraints: MediaStreamConstraints): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
}
