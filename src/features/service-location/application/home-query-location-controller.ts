import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { LatestOnly } from '#runtime/async/latest-only.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { homeQueryLocationCacheProvider } from '../data/home-query-location-cache.ts';
import { deviceSelection, type HomeQueryLocationSelection } from '../domain/home-query-location.ts';

/** For which place the customer looks for technicians. Every account has its own choice of address. */
export class HomeQueryLocationController extends AsyncNotifier<HomeQueryLocationSelection> {
  /** The choice was made in an earlier run, so the person may be elsewhere by now. */
  restored = false;
  /** The person was asked whether it still holds. */
  acknowledged = false;
  readonly #choices = new LatestOnly();

  override async build() {
    const { ref } = this;
    const isLatest = this.#choices.begin();
    const stored = (await ref.watch(homeQueryLocationCacheProvider).read()) ?? deviceSelection;
    if (!isLatest()) return this.state.value ?? deviceSelection;
    this.restored = stored.kind !== 'device';
    return stored;
  }

  selectDeviceLocation() {
    return this.#choose(deviceSelection);
  }

  selectAddress(address: CustomerAddressModel) {
    return this.#choose({ kind: 'address', address });
  }

  /**
   * Brings a chosen address up to date, or goes back to the device if it is gone. Call it right when the list of the
   * signed-in person has loaded.
   */
  async reconcileAddresses(addresses: readonly CustomerAddressModel[]): Promise<void> {
    const selection = await this.ref.outcome(homeQueryLocationProvider);
    if (selection.kind !== 'address') return;
    const address = addresses.find(({ id }) => id === selection.address.id);
    if (address) await this.#publish({ kind: 'address', address });
    else await this.selectDeviceLocation();
  }

  acknowledgeRestoredCityMismatch() {
    this.acknowledged = true;
    this.restored = false;
  }

  #choose(selection: HomeQueryLocationSelection) {
    this.restored = false;
    this.acknowledged = false;
    return this.#publish(selection);
  }

  async #publish(selection: HomeQueryLocationSelection) {
    this.#choices.cancel();
    this.state = AsyncValue.of(selection);
    await this.ref.read(homeQueryLocationCacheProvider).write(selection);
  }
}

export const homeQueryLocationProvider = notifier(
  'homeQueryLocation',
  () => new HomeQueryLocationController(),
  { keep: 'untilSignOut' },
);
