import { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { jsonObject, parseJson } from '#api/json/index.ts';
import { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import type { SecureStorage } from '#platform/secure-storage/index.ts';
import type { HomeQueryLocationCache } from '../domain/home-location-caches.ts';
import { deviceSelection, type HomeQueryLocationSelection } from '../domain/home-query-location.ts';
import { storedLocation } from './stored-location.ts';

const sharedKey = 'home_query_location_v1';

/**
 * A chosen address belongs to the account and goes before what else was chosen; the device or a point on the map belongs
 * to everybody who uses this device.
 */
export class SecureHomeQueryLocationCache implements HomeQueryLocationCache {
  readonly #storage: SecureStorage;
  readonly #addressKey?: string;

  /** Without an account no address is remembered. */
  constructor(storage: SecureStorage, accountId: string | undefined) {
    this.#storage = storage;
    this.#addressKey = accountId && `home_query_address_v2_${accountId}`;
  }

  async read(): Promise<HomeQueryLocationSelection | undefined> {
    try {
      const address = this.#addressKey && (await this.#storage.read(this.#addressKey));
      if (address) return { kind: 'address', address: CustomerAddressModel.fromJson(parseJson(address)) };
      const shared = await this.#storage.read(sharedKey);
      if (!shared) return undefined;
      const { kind, location } = jsonObject.fromJson(parseJson(shared));
      if (kind !== 'map') return deviceSelection;
      return { kind, location: DeviceLocationObservation.fromResult(jsonObject.fromJson(location)) };
    } catch {
      return undefined;
    }
  }

  async write(selection: HomeQueryLocationSelection) {
    try {
      if (selection.kind === 'address') {
        if (this.#addressKey)
          await this.#storage.write(this.#addressKey, JSON.stringify(storedAddress(selection.address)));
        return;
      }
      const { kind, location } = selection;
      if (this.#addressKey) await this.#storage.delete(this.#addressKey);
      await this.#storage.write(
        sharedKey,
        JSON.stringify({ kind, ...(location && { location: storedLocation(location) }) }),
      );
    } catch {
      // The choice counts until the app ends.
    }
  }
}

/** With all its keys: a missing value is written as `null`. */
const storedAddress = ({
  latitude,
  longitude,
  locationReady,
  label,
  isDefault,
  ...texts
}: CustomerAddressModel) => ({
  ...texts,
  latitude: latitude ?? null,
  longitude: longitude ?? null,
  locationReady,
  label: label ?? null,
  isDefault,
});
