import { type CustomerAddressBody, CustomerAddressModel } from './customer-addresses-models.ts';
import { type AccessToken, Endpoint, nothing, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf } from './json/index.ts';

/** Where a customer wants to be visited. */
export class CustomerAddressesApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  list(accessToken: AccessToken) {
    return this.call('GET', path`/customer/addresses`, itemsOf(CustomerAddressModel), { accessToken });
  }

  create(accessToken: AccessToken, body: CustomerAddressBody) {
    return this.call('POST', path`/customer/addresses`, CustomerAddressModel, { accessToken, body });
  }

  update(accessToken: AccessToken, addressId: string, body: CustomerAddressBody) {
    return this.call('PATCH', path`/customer/addresses/${addressId}`, CustomerAddressModel, {
      accessToken,
      body,
    });
  }

  remove(accessToken: AccessToken, addressId: string) {
    return this.call('DELETE', path`/customer/addresses/${addressId}`, nothing, { accessToken });
  }

  setDefault(accessToken: AccessToken, addressId: string) {
    return this.call('PUT', path`/customer/addresses/${addressId}/default`, CustomerAddressModel, {
      accessToken,
    });
  }
}
