import { hostTextForPeople } from '#platform/host/index.ts';
import { DeviceLocationException } from './device-location-exception.ts';
import type { GeoPoint } from './geo-point.ts';

const placeFacts = [
  /** An area, such as a residential compound. */
  'aoiName',
  'poiName',
  'province',
  'provinceCode',
  'city',
  'cityCode',
  'district',
  'districtCode',
  'formattedAddress',
] as const;

/** What is at a point. No fact is empty, and codes have six digits. */
export type DeviceLocationPlace = { readonly [Fact in (typeof placeFacts)[number]]?: string };

/** What people call a place. */
export const displayNameOf = ({
  aoiName,
  poiName,
  district,
  city,
  formattedAddress,
}: DeviceLocationPlace = {}) => aoiName ?? poiName ?? district ?? city ?? formattedAddress ?? '当前位置';

/** From the province down. A municipality is province and city at once. */
export const regionsOf = ({ province, city, district }: DeviceLocationPlace = {}) =>
  [...new Set([province, city, district])].filter(Boolean);

/** Where the device was, or a place that a person picked. */
export interface DeviceLocationObservation {
  /** GCJ-02, as all maps and addresses. */
  readonly location: GeoPoint;
  /** 0 for a picked place. */
  readonly accuracyMeters: number;
  readonly locationAcquiredAt: Date;
  readonly place?: DeviceLocationPlace;
}

type Facts = Readonly<Record<string, unknown>>;

export const DeviceLocationObservation = {
  /** Reads a fix from the host, the backend or this device's storage; fails if it is unusable. */
  fromResult(result: Facts, acquiredAt?: Date): DeviceLocationObservation {
    refuseFailure(result);
    const latitude = numberIn(result.latitude);
    const longitude = numberIn(result.longitude);
    const accuracyMeters = numberIn(result.accuracy);
    const isOnEarth = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
    if (!isOnEarth || !(accuracyMeters >= 0 && accuracyMeters < Infinity)) {
      throw new DeviceLocationException('LOCATION_INVALID', '系统定位结果无效，请移动到开阔位置后重试');
    }
    const place = placeIn(result);
    return {
      location: { latitude, longitude },
      accuracyMeters,
      locationAcquiredAt: acquiredAt ?? momentIn(result.timestampMillis) ?? new Date(),
      ...(place && { place }),
    };
  },
};

function refuseFailure({ isMocked, errorCode, errorInfo, coordType }: Facts) {
  if (isMocked === true) {
    throw new DeviceLocationException('LOCATION_MOCKED', '检测到异常定位，请关闭虚拟定位后重试');
  }
  const failure = numberIn(errorCode);
  if (Number.isInteger(failure) && failure !== 0) {
    const text = hostTextForPeople(textIn(errorInfo)) ?? '系统定位失败，请稍后重试';
    throw new DeviceLocationException(`LOCATION_${failure}`, text);
  }
  if ((coordType ?? 'GCJ02') !== 'GCJ02') {
    throw new DeviceLocationException('LOCATION_COORDINATE_SYSTEM_INVALID', '当前位置不在GCJ-02 服务范围内');
  }
}

/** What an answer knows of the place that it is about. */
export function placeIn(result: Facts): DeviceLocationPlace | undefined {
  const facts = Object.fromEntries(placeFacts.map((fact) => [fact, textIn(result[fact])]));
  const districtCode = facts.districtCode?.match(/^\d{6}$/)?.[0];
  const place = {
    ...facts,
    districtCode,
    provinceCode: facts.provinceCode ?? districtCode?.replace(/....$/, '0000'),
    cityCode: facts.cityCode ?? districtCode?.replace(/..$/, '00'),
  };
  const known = Object.entries(place).filter(([, fact]) => fact !== undefined);
  return known.length > 0 ? Object.fromEntries(known) : undefined;
}

const textIn = (value: unknown) => String(value ?? '').trim() || undefined;

/** A number, or a text that holds one; `NaN` for anything else. */
function numberIn(value: unknown) {
  if (typeof value === 'string' && value.trim()) return Number(value);
  return typeof value === 'number' ? value : Number.NaN;
}

function momentIn(value: unknown) {
  const milliseconds = Math.round(numberIn(value));
  return milliseconds > 0 && milliseconds <= 8.64e15 ? new Date(milliseconds) : undefined;
}
