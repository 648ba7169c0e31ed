import { boolean, dropped, integer, list, type ModelOf, optional, record, text } from './json/index.ts';

/** A province, city or district. */
export const RegionCodeModel = record({
  code: text,
  name: text,
  /** 1 province, 2 city, 3 district. */
  level: integer,
  type: dropped(text),
  parentCode: dropped(optional(text)),
  provinceCode: text,
  cityCode: optional(text),
  districtCode: optional(text),
  directMunicipality: boolean,
  hasChildren: boolean,
});
export type RegionCodeModel = ModelOf<typeof RegionCodeModel>;

export const RegionCodeListModel = record({
  items: list(RegionCodeModel),
  parentCode: dropped(optional(text)),
});
export type RegionCodeListModel = ModelOf<typeof RegionCodeListModel>;
