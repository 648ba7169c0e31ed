import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

export interface BookingRequest {
  readonly service: ServiceItemModel;
  /** Without one, the page finds who can come. */
  readonly worker?: CustomerWorkerModel;
  readonly address?: CustomerAddressModel;
  readonly couponId?: string;
  /** Keeps the address: the page neither follows the home's place nor changes it. */
  readonly isAddressFixed?: boolean;
}

export const openBooking = (navigator: Navigator, _request: BookingRequest) =>
  navigator.push(comingPage('预约服务'));

export { openCustomerFriendPayPage, useUnpaidOrder } from './presentation/use-unpaid-order.tsx';
