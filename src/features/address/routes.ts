import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';

const addressesPage = lazyPage(() =>
  import('./presentation/customer-addresses-page.tsx').then((module) => module.CustomerAddressesPage),
);

/** The saved addresses, to manage them. */
export const openAddresses = (navigator: Navigator) =>
  navigator.push(addressesPage({}), { name: 'addresses' });

/** The same list to choose from: returns the chosen address, or nothing when the person goes back. */
export const pickAddress = (navigator: Navigator, selectedId?: string) =>
  navigator.push<CustomerAddressModel>(addressesPage({ selectMode: true, selectedAddressId: selectedId }), {
    name: 'pickAddress',
  });

const addressFormPage = lazyPage(() =>
  import('./presentation/customer-address-form-page.tsx').then((module) => module.CustomerAddressFormPage),
);

export const openAddressForm = (navigator: Navigator, address: CustomerAddressModel) =>
  navigator.push(addressFormPage({ address }), { name: 'addressForm' });

/** The form of a new address. */
export const openNewAddress = (navigator: Navigator) =>
  navigator.push(addressFormPage({}), { name: 'addressForm' });
