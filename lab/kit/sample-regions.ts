import type { RegionOption, RegionRepository } from '#core/regions/regions.ts';

const tree: Record<string, Record<string, string[]>> = {
  浙江省: { 杭州市: ['西湖区', '滨江区', '余杭区', '上城区'], 宁波市: ['海曙区', '江北区', '鄞州区'] },
  上海市: { 上海市: ['黄浦区', '徐汇区', '静安区', '浦东新区'] },
  四川省: { 成都市: ['锦江区', '武侯区'], 阿坝藏族羌族自治州: ['马尔康市', '九寨沟县'] },
  广东省: { 广州市: ['天河区', '越秀区'], 深圳市: ['南山区', '福田区'], 珠海市: ['香洲区'] },
  台湾省: {},
};

/** A few regions, as the backend hands them out. The first request for 广东省 fails, and 台湾省 has no cities. */
export const sampleRegions: RegionRepository = {
  async listChildren(parentCode) {
    await new Promise((resolve) => setTimeout(resolve, 400));
    if (parentCode === '130000' && !hasFailed) {
      hasFailed = true;
      throw new Error('the first request for this province fails');
    }
    return regions.filter((region) => region.parentCode === parentCode);
  },
};

let hasFailed = false;
const regions: (RegionOption & { parentCode?: string })[] = [];
const add = (region: Pick<RegionOption, 'code' | 'name' | 'level'>, parentCode?: string, direct = false) =>
  regions.push({
    ...region,
    parentCode,
    provinceCode: `${region.code.slice(0, 2)}0000`,
    directMunicipality: direct,
    hasChildren: region.level < 3,
  });

Object.entries(tree).forEach(([province, cities], provinceIndex) => {
  const provinceCode = `1${provinceIndex}0000`;
  const isMunicipality = province in cities;
  add({ code: provinceCode, name: province, level: 1 }, undefined, isMunicipality);
  Object.entries(cities).forEach(([city, districts], cityIndex) => {
    const cityCode = isMunicipality ? provinceCode : `1${provinceIndex}0${cityIndex + 1}00`;
    if (!isMunicipality) add({ code: cityCode, name: city, level: 2 }, provinceCode);
    districts.forEach((district, index) => {
      add({ code: `${cityCode.slice(0, 4)}0${index + 1}`, name: district, level: 3 }, cityCode);
    });
  });
});
