import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { AsyncNotifier, notifier, provider } from '#runtime/providers/index.ts';
import { retainPageData } from '#shared/application/retain-page-data.ts';
import {
  type CustomerAddressRepository,
  customerAddressRepositoryProvider,
} from '../domain/customer-address-repository.ts';

export type CustomerAddresses = readonly CustomerAddressModel[];

/** Called with each list as soon as it has loaded, to bring copies of an address up to date. */
export const addressListListenerProvider = provider<(addresses: CustomerAddresses) => void>(
  'addressListListener',
  () => () => {},
);

/**
 * The signed-in customer's saved addresses, in the backend's order.
 *
 * One change runs at a time, and none while the list loads: others are refused. Nothing is thrown: a change returns
 * whether it was made, and the state's error says why not.
 */
export class CustomerAddressesController extends AsyncNotifier<CustomerAddresses> {
  private changing = false;

  override async build() {
    const { ref } = this;
    const addresses = await ref.read(customerAddressRepositoryProvider).list();
    if (ref.alive) {
      retainPageData(ref);
      ref.read(addressListListenerProvider)(addresses);
    }
    return addresses;
  }

  /** Makes a new address, or changes the one with this id. */
  save(body: CustomerAddressBody, id?: string) {
    return this.change((addresses) =>
      id === undefined ? addresses.create(body) : addresses.update(id, body),
    );
  }

  remove(id: string) {
    return this.change((addresses) => addresses.remove(id));
  }

  setDefault(id: string) {
    return this.change((addresses) => addresses.setDefault(id));
  }

  private async change(action: (addresses: CustomerAddressRepository) => Promise<unknown>): Promise<boolean> {
    if (this.changing || this.state.loading) return false;
    const { ref } = this;
    this.changing = true;
    const release = ref.hold();
    this.state = this.state.toLoading();
    try {
      await action(ref.read(customerAddressRepositoryProvider));
      // The change is made in any case; a failed load is part of the state.
      await ref.refresh(customerAddressesProvider).catch(() => undefined);
      return true;
    } catch (error) {
      if (ref.alive) this.state = this.state.toFailed(error);
      return false;
    } finally {
      this.changing = false;
      release();
    }
  }
}

export const customerAddressesProvider = notifier(
  'customerAddresses',
  () => new CustomerAddressesController(),
);
