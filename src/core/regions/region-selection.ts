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
