import { port } from '#runtime/providers/index.ts';

/** A province, a city or a district. */
export interface RegionOption {
  readonly code: string;
  readonly name: string;
  /** 1 province, 2 city, 3 district. */
  readonly level: number;
  readonly provinceCode: string;
  readonly cityCode?: string | undefined;
  readonly districtCode?: string | undefined;
  /** A city such as 上海市 that is a province as well, with no city level beneath it. */
  readonly directMunicipality: boolean;
  readonly hasChildren: boolean;
}

export interface RegionRepository {
  /** The regions directly beneath another one, or the provinces. */
  listChildren(parentCode?: string): Promise<readonly RegionOption[]>;
}

export const regionRepositoryProvider = port<RegionRepository>('RegionRepository');

/** Where something is, down to the district. */
export interface RegionSelection {
  readonly provinceName: string;
  readonly provinceCode: string;
  readonly cityName: string;
  readonly cityCode: string;
  readonly districtName: string;
  readonly districtCode: string;
}

export interface RegionCitySelection {
  readonly provinceCode: string;
  readonly provinceName: string;
  readonly cityCode: string;
  readonly cityName: string;
}

/** "浙江省 杭州市 西湖区", but "上海市 浦东新区". */
export function regionDisplayName({ provinceName, cityName, districtName }: RegionSelection) {
  return [...new Set([provinceName, cityName]), districtName].join(' ');
}
