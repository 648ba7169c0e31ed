import { boolean, type ModelOf, number, optional, record, text } from './json/index.ts';

export const CustomerAddressModel = record({
  id: text,
  contactName: text,
  /** `FEMALE` or `MALE`. */
  contactGender: text,
  contactPhone: text,
  contactPhoneMasked: text,
  provinceCode: text,
  provinceName: text,
  cityCode: text,
  cityName: text,
  districtCode: text,
  districtName: text,
  /** The place that was picked on the map. */
  mapAddress: text,
  formattedAddress: text,
  /** Building, floor and room, as typed. */
  doorplate: text,
  latitude: optional(number),
  longitude: optional(number),
  locationReady: boolean,
  label: optional(text),
  isDefault: boolean,
});
export type CustomerAddressModel = ModelOf<typeof CustomerAddressModel>;

export function detailAddress({ mapAddress, doorplate }: CustomerAddressModel) {
  return `${mapAddress} ${doorplate}`.trim();
}

/** From the province to the room. The province of a city of its own has the city's name. */
export function fullAddress(address: CustomerAddressModel) {
  const { provinceName, cityName, districtName } = address;
  return [...new Set([provinceName, cityName]), districtName, detailAddress(address)].join('');
}

/** An address as a person fills it in. */
export interface CustomerAddressBody {
  readonly contactName: string;
  readonly contactGender: string;
  readonly contactPhone: string;
  readonly mapAddress: string;
  readonly formattedAddress: string;
  readonly provinceCode: string;
  readonly provinceName: string;
  readonly cityCode: string;
  readonly cityName: string;
  readonly districtCode: string;
  readonly districtName: string;
  readonly doorplate: string;
  readonly latitude: number;
  readonly longitude: number;
  readonly label: string | null;
}
