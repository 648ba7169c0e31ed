import regionData from 'china-area-data/v5/data.json' with { type: 'json' };
import type { WireOf } from '#api/json/index.ts';
import type { RegionCodeListModel, RegionCodeModel } from '#api/region-codes-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';

type Names = Readonly<Record<string, string>>;
type Region = WireOf<typeof RegionCodeModel>;

const country = '86';
/** Stands where a municipality has no cities, and where a city counts its own centre as a district. */
const noName = ['市辖区', '县'];

const children: Readonly<Record<string, Names>> = {
  ...(regionData as Record<string, Names>),
  // Newer than the data: the city has redrawn its districts.
  330100: {
    330102: '上城区',
    330105: '拱墅区',
    330106: '西湖区',
    330108: '滨江区',
    330109: '萧山区',
    330110: '余杭区',
    330111: '富阳区',
    330112: '临安区',
    330113: '临平区',
    330114: '钱塘区',
    330122: '桐庐县',
    330127: '淳安县',
    330182: '建德市',
  },
  // Their districts have no city above them, and nobody works there.
  810000: {},
  820000: {},
};

const isMunicipality = (code: string) => Object.values(children[code] ?? {}).includes('市辖区');

/** Provinces, then cities, then districts. A municipality's districts follow right after it. */
function below(parentCode: string): Region[] {
  const names = Object.entries(children[parentCode] ?? {});
  if (parentCode === country) return names.map(([code, name]) => region(code, name, 1));
  if (isMunicipality(parentCode) && parentCode.endsWith('0000'))
    return names.flatMap(([code]) => below(code));
  const level = parentCode.endsWith('0000') ? 2 : 3;
  return names.filter(([, name]) => !noName.includes(name)).map(([code, name]) => region(code, name, level));
}

function region(code: string, name: string, level: number): Region {
  const provinceCode = `${code.slice(0, 2)}0000`;
  const cityCode = `${code.slice(0, 4)}00`;
  return {
    code,
    name,
    level,
    type: ['PROVINCE', 'CITY', 'DISTRICT'][level - 1] ?? '',
    parentCode: [undefined, provinceCode, cityCode][level - 1],
    provinceCode,
    cityCode: level > 1 ? cityCode : undefined,
    districtCode: level > 2 ? code : undefined,
    directMunicipality: isMunicipality(provinceCode),
    hasChildren: level < 3 && Object.keys(children[code] ?? {}).length > 0,
  };
}

/** What province, city and district of a district's code are called. */
export function regionNames(districtCode: string) {
  const provinceCode = `${districtCode.slice(0, 2)}0000`;
  const cityCode = `${districtCode.slice(0, 4)}00`;
  const provinceName = children[country]?.[provinceCode];
  return {
    provinceName,
    cityName: isMunicipality(provinceCode) ? provinceName : children[provinceCode]?.[cityCode],
    districtName: children[cityCode]?.[districtCode],
  };
}

export const regions: Area = {
  name: 'regions',
  open({ api }) {
    api.get('/public/region-codes', (c) => {
      const parentCode = c.req.query('parentCode');
      return succeed(c, { parentCode, items: below(parentCode ?? country) } satisfies WireOf<
        typeof RegionCodeListModel
      >);
    });
    return {};
  },
};
