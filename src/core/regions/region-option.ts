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
