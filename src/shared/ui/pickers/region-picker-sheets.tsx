import type { RegionPickerState } from '#core/regions/region-picker-view-model.ts';
import type { RegionCitySelection, RegionSelection } from '#core/regions/regions.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { RegionSheet } from './region-sheet.tsx';

/** Lets the person choose province, city and district. */
export function pickRegion(navigator: Navigator, present: RegionSelection | undefined) {
  return navigator.push<RegionSelection>(
    <RegionSheet
      title="选择省市区"
      withDistricts
      opensOn={
        present && {
          provinceCode: present.provinceCode,
          provinceName: present.provinceName,
          cityCode: present.cityCode,
          districtCode: present.districtCode,
        }
      }
      selectionOf={regionIn}
    />,
    { kind: 'sheet', name: 'region-picker' },
  );
}

/** Lets the person choose province and city. */
export function pickRegionCity(navigator: Navigator, present: RegionCitySelection | undefined) {
  return navigator.push<RegionCitySelection>(
    <RegionSheet title="选择省市" opensOn={present} selectionOf={cityIn} />,
    { kind: 'sheet', name: 'region-city-picker' },
  );
}

function regionIn(state: RegionPickerState): RegionSelection | undefined {
  const { province, city, district } = selectedRows(state);
  if (!province || !city || !district) return;
  return {
    provinceName: province.name,
    provinceCode: district.provinceCode,
    cityName: province.directMunicipality ? province.name : city.name,
    cityCode: district.cityCode ?? city.cityCode ?? city.code,
    districtName: district.name,
    districtCode: district.districtCode ?? district.code,
  };
}

function cityIn(state: RegionPickerState): RegionCitySelection | undefined {
  const { province, city } = selectedRows(state);
  if (!province || !city) return;
  return {
    provinceCode: province.code,
    provinceName: province.name,
    cityCode: city.code,
    cityName: city.name,
  };
}

const selectedRows = (state: RegionPickerState) => ({
  province: state.provinces[state.provinceIndex],
  city: state.cities[state.cityIndex],
  district: state.districts[state.districtIndex],
});
