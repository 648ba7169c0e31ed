import { errorText } from '#core/errors/error-text.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { provider } from '#runtime/providers/index.ts';
import { StateHolder } from '#runtime/state-holder.ts';
import type { RegionOption } from './regions.ts';
import { type RegionRepository, regionRepositoryProvider } from './regions.ts';

/** What the picker shows first, as far as it is known. */
export interface RegionHints {
  provinceCode?: string | undefined;
  provinceName?: string | undefined;
  cityCode?: string | undefined;
  cityName?: string | undefined;
  districtCode?: string | undefined;
}

interface Columns {
  readonly cities: readonly RegionOption[];
  readonly cityIndex: number;
  readonly districts: readonly RegionOption[];
  readonly districtIndex: number;
}

export interface RegionPickerState extends Columns {
  readonly provinces: readonly RegionOption[];
  readonly provinceIndex: number;
  readonly isLoading: boolean;
  /** The cities shown still belong to the province before. */
  readonly isSwitchingProvince: boolean;
  readonly hasFailed: boolean;
  /** Why there is nothing to choose from. */
  readonly message?: string | undefined;
}

const noColumns: Columns = { cities: [], cityIndex: 0, districts: [], districtIndex: 0 };

/**
 * The columns of a region picker. Choosing a row loads the columns to its right; the result of an earlier
 * choice is dropped.
 */
export class RegionPickerViewModel extends StateHolder<RegionPickerState> {
  readonly #repository: RegionRepository;
  readonly #withDistricts: boolean;
  readonly #latest = new LatestOnly();
  /** The step to repeat after a failure. */
  #retry = () => this.selectProvince(this.state.provinceIndex);

  constructor(repository: RegionRepository, withDistricts: boolean) {
    super({
      ...noColumns,
      provinces: [],
      provinceIndex: 0,
      isLoading: true,
      isSwitchingProvince: false,
      hasFailed: false,
    });
    this.#repository = repository;
    this.#withDistricts = withDistricts;
  }

  /** Loads all columns for the given region, and selects it. */
  async initialize(hints: RegionHints = {}): Promise<void> {
    await this.#load({}, async (isLatest) => {
      const provinces = (await this.#repository.listChildren()).filter((region) => region.hasChildren);
      const provinceIndex = this.#indexOf(provinces, hints.provinceCode, hints.provinceName);
      const province = provinces[provinceIndex];
      const columns = province ? await this.#columnsOf(province, isLatest, hints) : noColumns;
      return { provinces, provinceIndex, ...columns };
    });
  }

  /** These return whether the choice was applied, with all columns loaded. */
  async selectProvince(index: number): Promise<boolean> {
    const province = this.state.provinces[index];
    if (!province || this.#isSelected(index, this.state.provinceIndex)) return false;
    this.#retry = () => this.selectProvince(index);
    return this.#load({ provinceIndex: index, isSwitchingProvince: true }, (isLatest) =>
      this.#columnsOf(province, isLatest),
    );
  }

  async selectCity(index: number): Promise<boolean> {
    const city = this.state.cities[index];
    if (!city || this.state.isSwitchingProvince || this.#isSelected(index, this.state.cityIndex))
      return false;
    if (!this.#withDistricts) {
      this.update({ cityIndex: index });
      return true;
    }
    this.#retry = () => this.selectCity(index);
    return this.#load({ cityIndex: index }, async () => ({
      districts: await this.#repository.listChildren(city.code),
      districtIndex: 0,
    }));
  }

  selectDistrict(index: number): void {
    if (this.state.isLoading || !this.state.districts[index] || index === this.state.districtIndex) return;
    this.update({ districtIndex: index });
  }

  /** Repeats the choice whose columns could not be loaded. */
  retrySelection(): Promise<boolean> {
    return this.#retry();
  }

  dispose(): void {
    this.#latest.cancel();
  }

  /** After a failure, choosing the same row again means to try again. */
  #isSelected(index: number, selected: number): boolean {
    return index === selected && this.state.message === undefined;
  }

  async #load(
    choice: Partial<RegionPickerState>,
    read: (isLatest: () => boolean) => Promise<Partial<RegionPickerState>>,
  ): Promise<boolean> {
    const isLatest = this.#latest.begin();
    const loading = { isLoading: true, isSwitchingProvince: false, hasFailed: false, message: undefined };
    this.update({ ...loading, ...choice });
    let outcome: Partial<RegionPickerState>;
    try {
      const loaded = await read(isLatest);
      outcome = { ...loaded, message: this.#emptyText({ ...this.state, ...loaded }) };
    } catch (error) {
      outcome = { hasFailed: true, message: this.#failureText(error) };
    }
    if (!isLatest()) return false;
    this.update({ ...outcome, isLoading: false, isSwitchingProvince: false });
    return !outcome.hasFailed;
  }

  async #columnsOf(
    province: RegionOption,
    isLatest: () => boolean,
    hints: RegionHints = {},
  ): Promise<Columns> {
    const itself = { ...noColumns, cities: [province] };
    if (province.directMunicipality && !this.#withDistricts) return itself;

    const children = await this.#repository.listChildren(province.code);
    const districts = children.filter((region) => region.level === 3);
    if (this.#withDistricts && province.directMunicipality && districts.length > 0) {
      return { ...itself, districts, districtIndex: this.#indexOf(districts, hints.districtCode) };
    }

    const cities = children.filter(
      (region) => region.level === 2 && (region.hasChildren || !this.#withDistricts),
    );
    const cityIndex = this.#indexOf(cities, hints.cityCode, hints.cityName);
    const city = cities[cityIndex];
    if (!this.#withDistricts || !city || !isLatest()) return { ...noColumns, cities, cityIndex };
    const cityDistricts = await this.#repository.listChildren(city.code);
    return {
      cities,
      cityIndex,
      districts: cityDistricts,
      districtIndex: this.#indexOf(cityDistricts, hints.districtCode),
    };
  }

  /** The first row with this code or name, else the first of all. */
  #indexOf(regions: readonly RegionOption[], code?: string, name?: string): number {
    const codesOf = (region: RegionOption) =>
      this.#withDistricts ? [region.code, region.cityCode, region.districtCode] : [region.code];
    const index = regions.findIndex(
      (region) =>
        (code !== undefined && codesOf(region).includes(code)) ||
        (name !== undefined && region.name === name),
    );
    return Math.max(index, 0);
  }

  #failureText(error: unknown): string {
    return this.#withDistricts ? errorText(error, '地区加载失败，请稍后重试') : '城市加载失败，请稍后重试';
  }

  #emptyText({ provinces, cities }: RegionPickerState): string | undefined {
    if (this.#withDistricts || cities.length > 0) return;
    return provinces.length === 0 ? '暂无可选省市' : '暂无可选城市';
  }
}

/** Makes the view model of one picker. Whoever opens the picker disposes it. */
export const regionPickerFactoryProvider = provider('regionPickerFactory', (ref) => {
  const repository = ref.watch(regionRepositoryProvider);
  return ({ withDistricts }: { withDistricts: boolean }) =>
    new RegionPickerViewModel(repository, withDistricts);
});
