/*
 * Checks how `AddressForm` gets its place from a fake device location service and what it would
 * send to the backend. Each test builds a form with its own `locate` function, which answers or
 * rejects, and then reads the form's state or the body made from `details`.
 */
import { expect, test, vi } from 'vitest';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import type { DeviceLocationService } from '#core/location/device-location-service.ts';
import { AddressForm } from './address-form.ts';

/**
 * Leaving out the district code, or passing `undefined`, gives the default; an empty string stays
 * empty and makes the place unusable.
 */
const at = (poiName: string, districtCode: string | undefined = '330106'): DeviceLocationObservation => ({
  location: { latitude: 30.23456789, longitude: 120.1 },
  accuracyMeters: 8,
  locationAcquiredAt: new Date(0),
  place: { poiName, provinceCode: '330000', cityCode: '330100', city: '杭州市', districtCode },
});

const details = {
  doorplate: ' 3 幢 201 ',
  contactName: ' 林晓棠 ',
  contactPhone: '13800000001 ',
  contactGender: 'FEMALE',
  label: null,
};

function formWith(locate: () => Promise<DeviceLocationObservation>, address?: Partial<CustomerAddressModel>) {
  const device = { getCurrentObservationGcj02: vi.fn(locate) } as unknown as DeviceLocationService;
  return new AddressForm(device, address as CustomerAddressModel | undefined);
}

test('a new address stands where the device is', async () => {
  const form = formWith(async () => at('玉泉新村'));
  expect(form.bodyWith(details)).toBeUndefined();
  await form.locate();
  // The place has no province name and no formatted address, so the first becomes empty and the
  // second repeats the map address. The latitude 30.23456789 is rounded to six decimals,
  // 30.234568.
  expect(form.bodyWith(details)).toMatchObject({
    mapAddress: '玉泉新村',
    formattedAddress: '玉泉新村',
    provinceName: '',
    cityName: '杭州市',
    latitude: 30.234568,
    doorplate: '3 幢 201',
    contactName: '林晓棠',
    contactPhone: '13800000001',
    label: null,
  });
});

test('a position that comes late never replaces what the person chose meanwhile', async () => {
  const form = formWith(async () => at('玉泉新村'));
  // Not awaited yet: `locate` has already begun its choice when `beginSelection` cancels it. The
  // position is still remembered as the last location, but not chosen.
  const locating = form.locate();
  form.beginSelection();
  await locating;
  expect(form.state).toMatchObject({ chosen: undefined, lastLocation: at('玉泉新村'), isLocating: false });
});

test.each([
  ['LOCATION_ACCURACY_INSUFFICIENT', '当前位置精度不足，请移至开阔处重试，或搜索选择服务地址'],
  ['LOCATION_PRECISE_PERMISSION_REQUIRED', '请在系统设置中开启精确位置，或搜索选择服务地址'],
  ['LOCATION_TIMEOUT', '暂时无法获取当前位置，请点击服务地址搜索选择'],
])('%s is explained', async (code, text) => {
  // The exception's own text is empty, so the message must come from the code; a timeout has no
  // entry and gets the general one.
  const form = formWith(() => Promise.reject(new DeviceLocationException(code, '')));
  await form.locate();
  expect(form.state.locationMessage).toBe(text);
});

test('a place without a region is none, and an address that was typed in needs one', async () => {
  // The saved address has a district but no coordinates, so it starts without a place, and the
  // device's place lacks a district. Neither can give a body.
  const form = formWith(async () => at('荒野', ''), { districtCode: '330106', mapAddress: '龙井村' });
  await form.locate();
  expect(form.state.locationMessage).toBe('暂时无法获取当前位置，请点击服务地址搜索选择');
  expect(form.bodyWith(details)).toBeUndefined();
});
