import { expect, test, vi } from 'vitest';
import { ApiConnectionException } from '#api/client/errors.ts';
import { RegionPickerViewModel } from './region-picker-view-model.ts';
import type { RegionOption } from './regions.ts';
import { regionDisplayName } from './regions.ts';

const region = (
  level: number,
  code: string,
  name: string,
  more: Partial<RegionOption> = {},
): RegionOption => ({
  code,
  name,
  level,
  provinceCode: `${code.slice(0, 2)}0000`,
  directMunicipality: false,
  hasChildren: level < 3,
  ...more,
});

const tree: Record<string, RegionOption[]> = {
  '': [
    region(1, '330000', '浙江省'),
    region(1, '310000', '上海市', { directMunicipality: true }),
    region(1, '710000', '台湾省', { hasChildren: false }),
    region(1, '810000', '香港特别行政区'),
  ],
  330000: [
    region(2, '330100', '杭州市'),
    region(2, '330200', '宁波市', { cityCode: '330299' }),
    region(2, '330900', '舟山市', { hasChildren: false }),
  ],
  330100: [region(3, '330106', '西湖区'), region(3, '330108', '滨江区')],
  330200: [region(3, '330203', '海曙区'), region(3, '330205', '江北区')],
  310000: [region(3, '310115', '浦东新区')],
  810000: [],
};

function openPicker(withDistricts: boolean) {
  const listChildren = vi.fn(async (parent = '') => tree[parent] ?? []);
  const picker = new RegionPickerViewModel({ listChildren }, withDistricts);
  const chosen = () => {
    const { provinces, provinceIndex, cities, cityIndex, districts, districtIndex } = picker.state;
    return [provinces[provinceIndex], cities[cityIndex], districts[districtIndex]].map((row) => row?.name);
  };
  return { picker, listChildren, chosen };
}

test('opens on a stored region and follows the columns to the left', async () => {
  const { picker, chosen } = openPicker(true);
  await picker.initialize({ provinceCode: '330000', cityCode: '330299', districtCode: '330205' });
  expect(chosen()).toEqual(['浙江省', '宁波市', '江北区']);
  expect(picker.state.provinces.map(({ name }) => name)).not.toContain('台湾省');
  expect(picker.state.cities.map(({ name }) => name)).toEqual(['杭州市', '宁波市']);

  expect(await picker.selectCity(0)).toBe(true);
  picker.selectDistrict(1);
  expect(chosen()).toEqual(['浙江省', '杭州市', '滨江区']);

  expect(await picker.selectProvince(1)).toBe(true);
  expect(chosen()).toEqual(['上海市', '上海市', '浦东新区']);
});

test('without districts a municipality is its own city, and missing cities are told', async () => {
  const { picker, listChildren, chosen } = openPicker(false);
  await picker.initialize({ provinceCode: '999999', provinceName: '上海市' });
  expect(chosen()).toEqual(['上海市', '上海市', undefined]);
  expect(listChildren).toHaveBeenCalledTimes(1);

  await picker.selectProvince(2);
  expect(picker.state).toMatchObject({ message: '暂无可选城市', hasFailed: false, isLoading: false });
  expect(await picker.selectProvince(0)).toBe(true);
  expect(await picker.selectProvince(0)).toBe(false);
});

test('a failed choice stays and is repeated', async () => {
  const { picker, listChildren, chosen } = openPicker(true);
  await picker.initialize();
  listChildren.mockRejectedValueOnce(new ApiConnectionException('网络断开了'));
  expect(await picker.selectCity(1)).toBe(false);
  expect(picker.state).toMatchObject({ hasFailed: true, message: '网络断开了', isLoading: false });
  expect(await picker.retrySelection()).toBe(true);
  expect(listChildren).toHaveBeenLastCalledWith('330200');
  expect(chosen()).toEqual(['浙江省', '宁波市', '海曙区']);
});

test('what an overtaken choice or a closed picker still loads is dropped', async () => {
  const { picker, chosen } = openPicker(true);
  await picker.initialize();
  const overtaken = picker.selectProvince(1);
  const latest = picker.selectProvince(2);
  expect(await Promise.all([overtaken, latest])).toEqual([false, true]);
  expect(chosen()).toEqual(['香港特别行政区', undefined, undefined]);

  const late = picker.selectProvince(0);
  picker.dispose();
  const closed = picker.state;
  expect(await late).toBe(false);
  expect(picker.state).toBe(closed);
});

test('a municipality is named once', () => {
  const place = { provinceCode: '', cityCode: '', districtCode: '', districtName: '浦东新区' };
  expect(regionDisplayName({ ...place, provinceName: '上海市', cityName: '上海市' })).toBe('上海市 浦东新区');
});
