/*
 * Implements the `HomeLocationCache` port over the storage it is given, with one JSON entry that
 * each write replaces. A caller can't tell a missing entry from an expired or unreadable one:
 * `read` answers undefined for all of them.
 */
import { jsonObject, looseTimestamp, parseJson } from '#api/json/index.ts';
import { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import type { HomeLocationCache } from '../domain/home-location-caches.ts';
import { storedLocation } from './stored-location.ts';

/**
 * `homeLocationCache` uses the same key and JSON form, so a change to either must suit both.
 */
const key = 'home_last_location_v1';
const maxAgeMs = 7 * 24 * 3_600_000;

/** Keeps the last location for a week. */
export class SecureHomeLocationCache implements HomeLocationCache {
  readonly #storage: SecureStorage;

  constructor(storage: SecureStorage) {
    this.#storage = storage;
  }

  async read() {
    try {
      const stored = await this.#storage.read(key);
      if (!stored) return undefined;
      const json = jsonObject.fromJson(parseJson(stored));
      const acquiredAt = looseTimestamp.fromJson(json.acquiredAt ?? '');
      // An entry of six days is returned; one of eight falls through to the delete.
      if (acquiredAt && Date.now() - acquiredAt.getTime() <= maxAgeMs) {
        return DeviceLocationObservation.fromResult(json, acquiredAt);
      }
      await this.#storage.delete(key);
    } catch {
      // The next location replaces what can't be read.
    }
    return undefined;
  }

  async write(location: DeviceLocationObservation) {
    await this.#storage.write(key, JSON.stringify(storedLocation(location))).catch(() => undefined);
  }
}
