/** What other features and the application's root need of the customer's saved addresses. */
export {
  addressListListenerProvider,
  type CustomerAddresses,
  type CustomerAddressesController,
  customerAddressesProvider,
} from './application/customer-addresses-controller.ts';
export {
  type CustomerAddressRepository,
  customerAddressRepositoryProvider,
} from './domain/customer-address-repository.ts';
