import {
  type CreateCustomerOrderAfterSaleRequest,
  CustomerOrderAfterSaleModel,
  CustomerOrderAfterSalePageModel,
  CustomerOrderAfterSaleRefundPreviewModel,
  CustomerOrderRefundResultModel,
} from './customer-after-sales-models.ts';
import {
  type CreateCustomerOrderRequest,
  CustomerFriendPayInvite,
  CustomerOrderCheckoutModel,
  CustomerOrderSummaryModel,
  CustomerPaymentOptions,
  type PaymentClientScene,
} from './customer-orders-models.ts';
import { type AccessToken, Endpoint, type PageRequest, path } from './endpoint.ts';
import { FulfillmentOrderModel, FulfillmentOrderPageModel } from './fulfillment-order-models.ts';
import { itemsOf, text } from './json/index.ts';

/** `hasAfterSale` keeps those with an after-sale, or those without one. */
type CustomerOrdersRequest = PageRequest & {
  readonly hasAfterSale?: boolean;
  readonly excludeCancelled?: boolean;
};

/** The customer's orders: placing, paying and following them, and getting money back. */
export class CustomerOrdersApi extends Endpoint {
  summary(accessToken: AccessToken) {
    return this.call('GET', path`/customer/orders/summary`, CustomerOrderSummaryModel, { accessToken });
  }

  list(accessToken: AccessToken, query: CustomerOrdersRequest) {
    return this.call('GET', path`/customer/orders`, FulfillmentOrderPageModel, { accessToken, query });
  }

  get(accessToken: AccessToken, orderId: string) {
    return this.call('GET', path`/customer/orders/${orderId}`, FulfillmentOrderModel, { accessToken });
  }

  create(accessToken: AccessToken, body: CreateCustomerOrderRequest) {
    return this.call('POST', path`/customer/orders`, CustomerOrderCheckoutModel, { accessToken, body });
  }

  initiatePayment(accessToken: AccessToken, orderId: string, clientScene: PaymentClientScene) {
    return this.call('POST', path`/customer/orders/${orderId}/payment/app`, CustomerOrderCheckoutModel, {
      accessToken,
      body: { clientScene },
    });
  }

  /** Has the backend ask the payment provider for the state of the payment. */
  queryPayment(accessToken: AccessToken, orderId: string) {
    return this.call('POST', path`/customer/orders/${orderId}/payment/query`, CustomerOrderCheckoutModel, {
      accessToken,
    });
  }

  /** The payment as the backend knows it. */
  getPayment(accessToken: AccessToken, orderId: string) {
    return this.call('GET', path`/customer/orders/${orderId}/payment`, CustomerOrderCheckoutModel, {
      accessToken,
    });
  }

  paymentOptions(accessToken: AccessToken, workerNo: string) {
    return this.call('GET', path`/customer/orders/payment-options/${workerNo}`, CustomerPaymentOptions, {
      accessToken,
    });
  }

  friendPayInvite(accessToken: AccessToken, orderId: string) {
    return this.call('POST', path`/customer/orders/${orderId}/friend-pay`, CustomerFriendPayInvite, {
      accessToken,
      body: { hideService: true },
    });
  }

  cancelUnpaid(accessToken: AccessToken, orderId: string) {
    return this.call('POST', path`/customer/orders/${orderId}/cancel`, FulfillmentOrderModel, {
      accessToken,
    });
  }

  /** Cancels a paid order before the technician sets off. Later it takes an after-sale. */
  requestRefund(accessToken: AccessToken, orderId: string) {
    return this.call('POST', path`/customer/orders/${orderId}/refund`, CustomerOrderRefundResultModel, {
      accessToken,
    });
  }

  /** The keyword may be the number of an order. */
  listAfterSales(accessToken: AccessToken, keyword: string, { page, pageSize }: PageRequest) {
    return this.call('GET', path`/customer/after-sales`, CustomerOrderAfterSalePageModel, {
      accessToken,
      query: { page, pageSize, keyword: keyword || undefined },
    });
  }

  getAfterSale(accessToken: AccessToken, afterSaleId: string) {
    return this.call('GET', path`/customer/after-sales/${afterSaleId}`, CustomerOrderAfterSaleModel, {
      accessToken,
    });
  }

  previewAfterSaleRefund(accessToken: AccessToken, orderId: string, reasonCode: string) {
    return this.call(
      'GET',
      path`/customer/orders/${orderId}/after-sales/refund-preview`,
      CustomerOrderAfterSaleRefundPreviewModel,
      { accessToken, query: { reasonCode } },
    );
  }

  createAfterSale(
    accessToken: AccessToken,
    orderId: string,
    application: CreateCustomerOrderAfterSaleRequest,
  ) {
    return this.call('POST', path`/customer/orders/${orderId}/after-sales`, CustomerOrderAfterSaleModel, {
      accessToken,
      body: applicationBody(application),
    });
  }

  /** The next round, after the technician said no. */
  resubmitAfterSale(
    accessToken: AccessToken,
    afterSaleId: string,
    application: CreateCustomerOrderAfterSaleRequest,
  ) {
    return this.#afterSaleStep(accessToken, afterSaleId, 'resubmit', applicationBody(application));
  }

  withdrawAfterSale(accessToken: AccessToken, afterSaleId: string) {
    return this.#afterSaleStep(accessToken, afterSaleId, 'withdraw');
  }

  /** Accepts or refuses what the technician proposes. */
  respondToWorkerCancellation(accessToken: AccessToken, afterSaleId: string, decision: 'AGREE' | 'REJECT') {
    return this.#afterSaleStep(accessToken, afterSaleId, 'cancellation-response', { decision });
  }

  requestAfterSalePlatformIntervention(accessToken: AccessToken, afterSaleId: string) {
    return this.#afterSaleStep(accessToken, afterSaleId, 'platform-intervention', {});
  }

  /** The remarks that the customer has saved for later orders, once this one is saved or removed. */
  remarkHistory(
    accessToken: AccessToken,
    { remark, remove = false }: { readonly remark?: string; readonly remove?: boolean } = {},
  ) {
    return this.call(
      remark === undefined ? 'GET' : 'POST',
      remove ? path`/customer/order-remarks/remove` : path`/customer/order-remarks`,
      itemsOf(text),
      { accessToken, body: remark === undefined ? undefined : { remark } },
    );
  }

  #afterSaleStep(accessToken: AccessToken, afterSaleId: string, step: string, body?: object) {
    return this.call(
      'POST',
      path`/customer/after-sales/${afterSaleId}/${step}`,
      CustomerOrderAfterSaleModel,
      { accessToken, body },
    );
  }
}

const applicationBody = ({
  reasonCode,
  reasonText,
  requestedRefundAmountCents,
}: CreateCustomerOrderAfterSaleRequest) => ({
  reasonCode,
  reasonText: reasonText.trim() || undefined,
  requestedRefundAmountCents,
});
