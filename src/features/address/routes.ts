import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

/** The saved addresses, to manage them. */
export const openAddresses = (navigator: Navigator) => navigator.push(comingPage('服务地址'));

/** The same list to choose from: returns the chosen address, or nothing when the person goes back. */
export const pickAddress = (navigator: Navigator, _selectedId?: string) =>
  navigator.push<CustomerAddressModel>(comingPage('选择服务地址'));

/** The form of a new address. */
export const openNewAddress = (navigator: Navigator) => navigator.push(comingPage('新增地址'));
