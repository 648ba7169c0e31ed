/*
 * Holds the state of an address search: the text typed leads to results or an error, and picking a
 * result turns it into an observation. A search clears the old outcome at once, waits for a pause
 * in typing, asks the lookup service and publishes the answer only if no newer search, choice or
 * disposal came in between. One `LatestOnly` guards all of these steps, so late answers are
 * dropped instead of overwriting newer state.
 */
import { ApiException } from '#api/client/errors.ts';
import type { NearbyPlace } from '#api/location-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { StateHolder } from '#runtime/state-holder.ts';
import { type AddressLookupService, observationAt, typingPause } from './address-lookup-service.ts';
import type { DeviceLocationObservation } from './device-location-observation.ts';
import { isSamePoint } from './geo-point.ts';

interface AddressSearchOptions {
  /** Where to search. */
  readonly city?: string | undefined;
  /**
   * Shown as chosen at first; its city also narrows searches when `city` is undefined.
   */
  readonly initialSelection?: DeviceLocationObservation | undefined;
  /** Only places whose province, city and district are known can be chosen. */
  readonly requireRegionCodes?: boolean;
}

interface AddressSearchState {
  readonly selection?: DeviceLocationObservation | undefined;
  /** What the last search found; undefined until one has ended well. */
  readonly results?: readonly NearbyPlace[] | undefined;
  readonly isLoading: boolean;
  readonly error?: string | undefined;
}

/** A search for one place by its name. */
export class AddressSearchViewModel extends StateHolder<AddressSearchState> {
  readonly #lookup: AddressLookupService;
  readonly #options: AddressSearchOptions;
  readonly #searches = new LatestOnly();

  constructor(lookup: AddressLookupService, options: AddressSearchOptions) {
    super({ selection: options.initialSelection, isLoading: false });
    this.#lookup = lookup;
    this.#options = options;
  }

  /** Waits for a pause in typing, unless the person asked for the search. */
  async search(text: string, { immediately = false } = {}): Promise<void> {
    // Taken before the first wait, so that each keystroke outdates the search before it, even one
    // that is still pausing.
    const isLatest = this.#searches.begin();
    const keyword = text.trim();
    // Blank text ends here with everything cleared and nothing loading; having begun, it has also
    // outdated a search under way.
    this.update({ selection: undefined, results: undefined, error: undefined, isLoading: keyword !== '' });
    if (!keyword) return;
    if (!immediately) await typingPause();
    if (!isLatest()) return;
    // Only undefined falls back to the first selection's city. A blank city stays blank, and the
    // lookup then leaves it out of the request.
    const { city = this.#options.initialSelection?.place?.city } = this.#options;
    try {
      const results = await this.#lookup.search(keyword, { city });
      if (isLatest()) this.update({ results, isLoading: false });
    } catch (error) {
      const text = errorText(error, '地址查询失败，请重试', [ApiException]);
      if (isLatest()) this.update({ error: text, isLoading: false });
    }
  }

  /** False if the place can't be chosen. */
  select(place: NearbyPlace): boolean {
    // A refusal changes nothing: the state stays and a running search goes on.
    const { provinceCode, cityCode, districtCode } = place;
    if (this.#options.requireRegionCodes && !(provinceCode && cityCode && districtCode)) return false;
    // Without this, an answer still on its way would change the state after the choice was made.
    this.#searches.cancel();
    this.update({ selection: observationAt(place), isLoading: false });
    return true;
  }

  /**
   * Compares name and point, because an observation keeps no id of the place it was made from.
   */
  isSelected({ name, location }: NearbyPlace): boolean {
    const { selection } = this.state;
    return selection?.place?.poiName === name && isSamePoint(selection.location, location);
  }

  dispose() {
    this.#searches.cancel();
  }
}
