/** What other features and the app's root need of the customer's saved addresses. */
export {
  addressListListenerProvider,
  customerAddressesProvider,
} from './application/customer-addresses.ts';
