import { afterEach, beforeEach, expect, test } from 'vitest';
import { CustomerAddressesApi } from '#api/customer-addresses-api.ts';
import { CustomerWorkersApi } from '#api/customer-workers-api.ts';
import { RegionCodesApi } from '#api/region-codes-api.ts';
import { people } from '../people.ts';
import { openWorld, type World } from '../testing/open-world.ts';
import { places } from '../world/places.ts';

let world: World;
beforeEach(async () => {
  world = await openWorld();
});
afterEach(() => world.demo.close());

test('every place lies in a region that people can choose', async () => {
  const { items: provinces } = await world.endpoint(RegionCodesApi).listChildren();
  expect(provinces.filter(({ hasChildren }) => hasChildren)).toHaveLength(32);
  const known = new Map<string, string>();
  for (const parent of new Set(places.flatMap(({ provinceCode, cityCode }) => [provinceCode, cityCode]))) {
    const { items } = await world.endpoint(RegionCodesApi).listChildren(parent);
    for (const { code, name, cityCode } of items) known.set(code, `${cityCode} ${name}`);
  }
  for (const { district, districtCode, cityCode } of places) {
    expect(known.get(districtCode)).toBe(`${cityCode} ${district}`);
  }
});

test('an address is the first and the default one until another is chosen or it goes', async () => {
  const token = await world.signIn(people[2]);
  const api = world.endpoint(CustomerAddressesApi);
  const { id, contactPhoneMasked, ...home } = await api.create(token, { ...body, doorplate: '1 室' });
  const office = await api.create(token, { ...body, doorplate: '2 室' });
  expect([home.isDefault, office.isDefault, contactPhoneMasked]).toEqual([true, false, '138****0000']);
  await api.setDefault(token, office.id);
  expect((await api.list(token)).map(({ isDefault }) => isDefault)).toEqual([false, true]);
  await api.remove(token, office.id);
  expect(await api.list(token)).toMatchObject([{ id, isDefault: true }]);
});

test('a search finds whoever fits, page by page, the nearest first', async () => {
  const token = await world.signIn(people[0]);
  const workers = world.endpoint(CustomerWorkersApi);
  const from = { latitude: 30.28, longitude: 120.1, sort: 'DISTANCE' } as const;
  const pages = [1, 2, 3].map((page) => workers.listNearby(token, { ...from, page }));
  const all = (await Promise.all(pages)).flatMap(({ items }) => items);
  expect(new Set(all.map(({ workerNo }) => workerNo)).size).toBe(45);
  expect(all.map(({ distanceMeters }) => distanceMeters)).toEqual(
    all.map(({ distanceMeters }) => distanceMeters).sort((one, other) => one - other),
  );
  const wish = {
    ...from,
    page: 1,
    gender: 'MALE',
    serviceItemId: 'head',
    minRating: 4.5,
    maxDistanceMeters: 15_000,
  };
  const { items, total } = await workers.listNearby(token, wish);
  expect(total).toBe(items.length);
  expect(items.length).toBeGreaterThan(1);
  for (const { gender, services, averageRating = 0, distanceMeters } of items) {
    expect([gender, services.some(({ id }) => id === 'head')]).toEqual(['MALE', true]);
    expect(averageRating >= 4.5 && distanceMeters <= 15_000).toBe(true);
  }
});

const body = {
  contactName: '沈知夏',
  contactGender: 'FEMALE',
  contactPhone: '13800000000',
  mapAddress: '龙翔桥',
  formattedAddress: '浙江省杭州市上城区延安路',
  provinceCode: '330000',
  provinceName: '浙江省',
  cityCode: '330100',
  cityName: '杭州市',
  districtCode: '330102',
  districtName: '上城区',
  latitude: 30.25,
  longitude: 120.16,
  label: null,
};
