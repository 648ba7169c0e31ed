import type { Answers } from './answers.ts';
import type { LocationFix } from './contract.ts';
import type { Incoming } from './incoming.ts';

/** Fixes from the browser's own location service. */
export function browserLocation(incoming: Incoming): Answers['cn.kestrafe.customer/system_location'] {
  const watches = new Map<string, number>();
  const stop = (sessionId: string) => {
    navigator.geolocation.clearWatch(watches.get(sessionId) ?? 0);
    watches.delete(sessionId);
  };
  return {
    getLocation: ({ precise, timeoutMillis }) =>
      new Promise((resolve) =>
        navigator.geolocation.getCurrentPosition(
          (position) => resolve(fixOf(position)),
          (error) => resolve(failureOf(error)),
          { enableHighAccuracy: precise, timeout: timeoutMillis },
        ),
      ),
    cancelRequest: () => undefined,
    startTracking: ({ sessionId }) => {
      const send = (location: LocationFix) =>
        void incoming
          .call('cn.kestrafe.customer/system_location', 'locationChanged', [{ sessionId, location }])
          .catch(() => stop(sessionId));
      const watch = navigator.geolocation.watchPosition(
        (position) => send(fixOf(position)),
        (error) => send(failureOf(error)),
        { enableHighAccuracy: true },
      );
      watches.set(sessionId, watch);
    },
    stopTracking: ({ sessionId }) => stop(sessionId),
    openLocationSettings: () => false,
  };
}

function fixOf({ coords, timestamp }: GeolocationPosition): LocationFix {
  const { latitude, longitude, accuracy } = coords;
  return { errorCode: 0, coordType: 'WGS84', latitude, longitude, accuracy, timestampMillis: timestamp };
}

function failureOf({ code, message }: GeolocationPositionError): LocationFix {
  return { errorCode: code, errorInfo: message };
}
