import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';

/** Where the customer wants to be visited: where the device is, at a saved address, or at a point on the map. */
export type HomeQueryLocationSelection =
  | { readonly kind: 'device'; readonly address?: undefined; readonly location?: undefined }
  | { readonly kind: 'map'; readonly address?: undefined; readonly location: DeviceLocationObservation }
  | { readonly kind: 'address'; readonly address: CustomerAddressModel; readonly location?: undefined };

export const deviceSelection: HomeQueryLocationSelection = { kind: 'device' };

/** Whether the choice and the device are known to be in two cities. */
export function isHomeQueryLocationInDifferentCity(
  { address, location }: HomeQueryLocationSelection,
  device: DeviceLocationObservation,
) {
  const chosen = (address?.cityCode ?? location?.place?.cityCode)?.trim();
  const here = device.place?.cityCode?.trim();
  return !!chosen && !!here && chosen !== here;
}
