import {
  ClaimedCouponModel,
  CustomerCouponModel,
  IssuableCouponTemplateModel,
  SentCouponGrantModel,
} from './customer-coupons-models.ts';
import { type AccessToken, anything, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf } from './json/index.ts';

/** What a booking may be cheaper by. The technician is named when one was chosen. */
export interface CouponBooking {
  readonly serviceItemId: string;
  readonly serviceAmountCents: number;
  readonly workerAccountId?: string;
}

/** The customer's coupons, and those that technicians give away. */
export class CustomerCouponsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  listMine(accessToken: AccessToken) {
    return this.call('GET', path`/customer/coupons/mine`, itemsOf(CustomerCouponModel), { accessToken });
  }

  listAvailable(
    accessToken: AccessToken,
    { serviceItemId, serviceAmountCents, workerAccountId }: CouponBooking,
  ) {
    return this.call('GET', path`/customer/coupons/available`, itemsOf(CustomerCouponModel), {
      accessToken,
      query: { serviceItemId, serviceAmountCents, workerAccountId },
    });
  }

  claimGrant(accessToken: AccessToken, grantId: string) {
    return this.call('POST', path`/customer/coupons/grants/${grantId}/claim`, ClaimedCouponModel, {
      accessToken,
    });
  }

  listIssuableWorkerTemplates(accessToken: AccessToken, conversationId: string) {
    return this.call(
      'GET',
      path`/customer/coupons/issuable-templates`,
      itemsOf(IssuableCouponTemplateModel),
      { accessToken, query: { conversationId } },
    );
  }

  listSentGrants(accessToken: AccessToken) {
    return this.call('GET', path`/customer/coupons/grants/sent`, itemsOf(SentCouponGrantModel), {
      accessToken,
    });
  }

  cancelSentGrant(accessToken: AccessToken, grantId: string) {
    return this.call('POST', path`/customer/coupons/grants/${grantId}/cancel`, anything, { accessToken });
  }
}
