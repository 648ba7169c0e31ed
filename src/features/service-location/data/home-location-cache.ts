/*
 * Stores one observation as JSON through `storedLocation` and rebuilds it with `fromResult`. The
 * storage is passed in, so the same code runs over secure storage or memory. Failures end here: a
 * read gives undefined, and a write is dropped.
 */
import { jsonObject, looseTimestamp, parseJson } from '#api/json/index.ts';
import { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { type SecureStorage, secureStorage } from '#platform/secure-storage/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { storedLocation } from './stored-location.ts';

/**
 * Holds no account id, so the place outlives a change of account.
 */
const key = 'home_last_location_v1';
const maxAgeMs = 7 * 24 * 3_600_000;

/** Remembers for a week where the device was last. Never fails. */
export const homeLocationCache = (storage: SecureStorage) => ({
  async read(): Promise<DeviceLocationObservation | undefined> {
    try {
      const stored = await storage.read(key);
      if (!stored) return undefined;
      const json = jsonObject.fromJson(parseJson(stored));
      const acquiredAt = looseTimestamp.fromJson(json.acquiredAt ?? '');
      // Exactly 604,800,000 ms, seven days, still counts as fresh.
      if (acquiredAt && Date.now() - acquiredAt.getTime() <= maxAgeMs) {
        return DeviceLocationObservation.fromResult(json, acquiredAt);
      }
      // Awaited so that a failing delete also lands in the `catch`.
      await storage.delete(key);
    } catch {
      // The next location replaces what can't be read.
    }
    return undefined;
  },

  async write(location: DeviceLocationObservation) {
    await storage.write(key, JSON.stringify(storedLocation(location))).catch(() => undefined);
  },
});

export const homeLocationCacheProvider = provider(
  'homeLocationCache',
  () => homeLocationCache(secureStorage),
  { keep: true },
);
