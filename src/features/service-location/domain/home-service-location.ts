import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { ServicePlace } from '#api/customer-workers-api.ts';
import { type DeviceLocationObservation, displayNameOf } from '#core/location/device-location-observation.ts';

/** The place for which technicians are looked up. It has either an address or a location. */
export interface HomeServiceLocation {
  readonly address?: CustomerAddressModel;
  readonly location?: DeviceLocationObservation;
  /** What people call it. */
  readonly label: string;
  /** Two places with the same key get the same technicians. */
  readonly queryKey: string;
}

export function homeServiceLocationAt({
  address,
  location,
}: Pick<HomeServiceLocation, 'address' | 'location'>): HomeServiceLocation {
  const { latitude, longitude } = servicePlaceAt({ address, location });
  return {
    address,
    location,
    label: address?.mapAddress ?? displayNameOf(location?.place),
    queryKey: [address?.id ?? '', degrees(latitude), degrees(longitude)].join(':'),
  };
}

/** The same place as requests about technicians name it. */
export const servicePlaceAt = ({
  address,
  location,
}: Pick<HomeServiceLocation, 'address' | 'location'> = {}): ServicePlace => ({
  addressId: address?.id,
  latitude: address?.latitude ?? location?.location.latitude,
  longitude: address?.longitude ?? location?.location.longitude,
});

const degrees = (value: number | undefined) => value?.toFixed(7) ?? 'null';

/** The address to visit unless the customer says otherwise: the preferred one, else one that the map knows. */
export function resolveHomeServiceAddress(
  addresses: readonly CustomerAddressModel[],
  preferredId?: string,
): CustomerAddressModel | undefined {
  return (
    addresses.find(({ id }) => id === preferredId) ??
    addresses.find(({ isDefault, locationReady }) => isDefault && locationReady) ??
    addresses.find(({ locationReady }) => locationReady) ??
    addresses.find(({ isDefault }) => isDefault) ??
    addresses[0]
  );
}
