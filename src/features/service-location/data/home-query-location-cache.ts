import { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { jsonObject, parseJson } from '#api/json/index.ts';
import { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { signInProvider } from '#core/session/while-signed-in.ts';
import { type SecureStorage, secureStorage } from '#platform/secure-storage/index.ts';
import { provider } from '#runtime/providers/index.ts';
import { deviceSelection, type HomeQueryLocationSelection } from '../domain/home-query-location.ts';
import { storedLocation } from './stored-location.ts';

const sharedKey = 'home_query_location_v1';

/**
 * Remembers for which place the customer looks for technicians. Never fails. A chosen address belongs to the account and
 * goes before what else was chosen; the device or a point on the map belongs to everybody who uses this device. Without an
 * account no address is remembered.
 */
export function homeQueryLocationCache(storage: SecureStorage, accountId: string | undefined) {
  const addressKey = accountId && `home_query_address_v2_${accountId}`;
  return {
    async read(): Promise<HomeQueryLocationSelection | undefined> {
      try {
        const address = addressKey && (await storage.read(addressKey));
        if (address) return { kind: 'address', address: CustomerAddressModel.fromJson(parseJson(address)) };
        const shared = await storage.read(sharedKey);
        if (!shared) return undefined;
        const { kind, location } = jsonObject.fromJson(parseJson(shared));
        if (kind !== 'map') return deviceSelection;
        return { kind, location: DeviceLocationObservation.fromResult(jsonObject.fromJson(location)) };
      } catch {
        return undefined;
      }
    },

    async write(selection: HomeQueryLocationSelection) {
      try {
        if (selection.kind === 'address') {
          if (addressKey) await storage.write(addressKey, JSON.stringify(storedAddress(selection.address)));
          return;
        }
        const { kind, location } = selection;
        if (addressKey) await storage.delete(addressKey);
        await storage.write(
          sharedKey,
          JSON.stringify({ kind, ...(location && { location: storedLocation(location) }) }),
        );
      } catch {
        // The choice counts until the app ends.
      }
    },
  };
}

/** Another object for each account, and for nobody. */
export const homeQueryLocationCacheProvider = provider(
  'homeQueryLocationCache',
  (ref) =>
    homeQueryLocationCache(
      secureStorage,
      ref.watch(signInProvider, (signIn) => signIn?.accountId),
    ),
  { keep: 'untilSignOut' },
);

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
