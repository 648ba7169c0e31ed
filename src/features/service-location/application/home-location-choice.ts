import { detailAddress } from '#api/customer-addresses-models.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { family, provider, type Ref } from '#runtime/providers/index.ts';
import { homeCurrentLocationProvider } from './home-current-location-controller.ts';
import { homeQueryLocationProvider } from './home-query-location-controller.ts';

/** The saved addresses, and those of them that hold the text which the person searches for. */
export const homeLocationAddressOptionsProvider = family((query: string) =>
  provider('homeLocationAddressOptions', (ref) => {
    const state = ref.watch(customerAddressesProvider);
    const wanted = query.toLowerCase();
    const visible = state.value?.filter((address) =>
      [
        address.contactName,
        address.contactPhone,
        address.provinceName,
        address.cityName,
        address.districtName,
        detailAddress(address),
      ].some((text) => text.toLowerCase().includes(wanted)),
    );
    return { state, visible };
  }),
);

/** What the person can do on the page on which they choose a place. */
export class HomeLocationActions {
  readonly #ref: Ref;
  #relocating = false;

  constructor(ref: Ref) {
    this.#ref = ref;
  }

  /** Fails if the addresses can't be loaded. */
  async refresh(): Promise<void> {
    const [addresses] = await Promise.allSettled([
      this.#ref.refresh(customerAddressesProvider),
      this.#ref.notifier(homeCurrentLocationProvider).reload(),
    ]);
    if (addresses.status === 'rejected') throw addresses.reason;
  }

  /**
   * Chooses the place where the device is. Answers nothing if that is under way, or if the person has left or chosen an
   * address meanwhile.
   */
  async relocate(
    isStillWanted = () => true,
  ): Promise<{ readonly selected: boolean; readonly error?: unknown } | undefined> {
    const ref = this.#ref;
    if (this.#relocating || ref.read(homeCurrentLocationProvider).loading) return undefined;
    this.#relocating = true;
    try {
      await ref.notifier(homeCurrentLocationProvider).reload({ requestPermission: true });
      if (!ref.alive || !isStillWanted()) return undefined;
      const { hasValue, error } = ref.read(homeCurrentLocationProvider);
      if (!hasValue) return { selected: false, error };
      await ref.notifier(homeQueryLocationProvider).selectDeviceLocation();
      return { selected: true };
    } finally {
      this.#relocating = false;
    }
  }
}

export const homeLocationActionsProvider = provider(
  'homeLocationActions',
  (ref) => new HomeLocationActions(ref),
);
