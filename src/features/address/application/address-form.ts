import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { normalizeChineseMainlandPhone } from '#core/input/number-rules.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type {
  DeviceLocationObservation,
  DeviceLocationPlace,
} from '#core/location/device-location-observation.ts';
import type { DeviceLocationService } from '#core/location/device-location-service.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { StateHolder } from '#runtime/state-holder.ts';

interface AddressFormState {
  /** The place to visit, with its region and coordinates. */
  readonly chosen?: DeviceLocationObservation | undefined;
  /** Where the device was found to be; that may be another place. */
  readonly lastLocation?: DeviceLocationObservation | undefined;
  readonly isLocating: boolean;
  readonly locationMessage?: string | undefined;
}

/** What a person types beside the place. */
export type AddressDetails = Pick<
  CustomerAddressBody,
  'doorplate' | 'contactName' | 'contactGender' | 'contactPhone' | 'label'
>;

/** What a form starts from: the details of the address that it changes, if there is one. */
export const addressDetailsOf = (address: CustomerAddressModel | undefined): AddressDetails => ({
  doorplate: address?.doorplate ?? '',
  contactName: address?.contactName ?? '',
  contactGender: address?.contactGender === 'FEMALE' ? 'FEMALE' : 'MALE',
  contactPhone: address?.contactPhone ?? '',
  label: address?.label ?? null,
});

/** The place of an address that is being filled in: where the device is, or what was picked. */
export class AddressForm extends StateHolder<AddressFormState> {
  readonly #device: DeviceLocationService;
  readonly #choices = new LatestOnly();

  constructor(device: DeviceLocationService, address: CustomerAddressModel | undefined) {
    super({ chosen: address && placeOf(address), isLocating: false });
    this.#device = device;
  }

  /** Chooses where the device is, unless the person has begun to choose something else meanwhile. */
  async locate(): Promise<void> {
    if (this.state.isLocating) return;
    const isLatest = this.#choices.begin();
    this.update({ isLocating: true, locationMessage: undefined });
    try {
      const lastLocation = await this.#device.getCurrentObservationGcj02('serviceAddress', true);
      if (!isUsableServiceAddress(lastLocation)) throw new Error('Nobody could find this place by its name');
      this.update({ lastLocation });
      if (isLatest()) this.select(lastLocation);
    } catch (error) {
      if (isLatest()) this.update({ locationMessage: messageOf(error) });
    }
    this.update({ isLocating: false });
  }

  /** Places that can't be visited are ignored. */
  select(chosen: DeviceLocationObservation) {
    if (!isUsableServiceAddress(chosen)) return;
    this.#choices.cancel();
    this.update({ chosen, locationMessage: undefined });
  }

  /** A position of the device that comes from now on is no longer chosen by itself. */
  beginSelection() {
    this.#choices.cancel();
  }

  /** What the backend is to save; nothing before a place was chosen. */
  bodyWith(details: AddressDetails): CustomerAddressBody | undefined {
    const { chosen } = this.state;
    if (!chosen?.place) return undefined;
    const { provinceCode = '', province = '', cityCode = '', city = '' } = chosen.place;
    const { districtCode = '', district = '', formattedAddress } = chosen.place;
    const mapAddress = nameOf(chosen.place) ?? '';
    return {
      contactName: details.contactName.trim(),
      contactGender: details.contactGender,
      contactPhone: normalizeChineseMainlandPhone(details.contactPhone),
      mapAddress,
      formattedAddress: formattedAddress ?? mapAddress,
      provinceCode,
      provinceName: province,
      cityCode,
      cityName: city,
      districtCode,
      districtName: district,
      doorplate: details.doorplate.trim(),
      latitude: inMicrodegrees(chosen.location.latitude),
      longitude: inMicrodegrees(chosen.location.longitude),
      label: details.label,
    };
  }

  dispose() {
    this.#choices.cancel();
  }
}

/** What the address calls its place. */
export const nameOf = ({ aoiName, poiName }: DeviceLocationPlace) => aoiName ?? poiName;

const inMicrodegrees = (degrees: number) => Number(degrees.toFixed(6));

function isUsableServiceAddress({ place = {} }: DeviceLocationObservation) {
  return !!(place.provinceCode && place.cityCode && place.districtCode && nameOf(place));
}

/** Old addresses were typed in, and have no place on the map. */
function placeOf(address: CustomerAddressModel): DeviceLocationObservation | undefined {
  const { latitude, longitude, provinceCode, cityCode, districtCode, formattedAddress } = address;
  if (!districtCode || latitude === undefined || longitude === undefined) return undefined;
  return {
    location: { latitude, longitude },
    accuracyMeters: 0,
    locationAcquiredAt: new Date(),
    place: {
      poiName: address.mapAddress.trim(),
      province: address.provinceName,
      provinceCode,
      city: address.cityName,
      cityCode,
      district: address.districtName,
      districtCode,
      formattedAddress,
    },
  };
}

const messages = lookupTable({
  LOCATION_ACCURACY_INSUFFICIENT: '当前位置精度不足，请移至开阔处重试，或搜索选择服务地址',
  LOCATION_PRECISE_PERMISSION_REQUIRED: '请在系统设置中开启精确位置，或搜索选择服务地址',
});

function messageOf(error: unknown) {
  const known = error instanceof DeviceLocationException && messages[error.code];
  return known || '暂时无法获取当前位置，请点击服务地址搜索选择';
}
