import { CustomerWorkerReviewModel } from './customer-workers-models.ts';
import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf } from './json/index.ts';
import { WorkerReviewTagOptionModel } from './worker-reviews-models.ts';

/** What a customer has to say about a visit. */
export interface CustomerReviewDraft {
  readonly rating: number;
  readonly techniqueRating: number;
  readonly serviceRating: number;
  readonly tagCodes: readonly string[];
  readonly content: string;
  readonly anonymous: boolean;
}

/** The customer's reviews of their own orders. */
export class CustomerReviewsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  /** The tags from which the customer can choose. */
  listTags(accessToken: AccessToken) {
    return this.call('GET', path`/customer/review-tags`, itemsOf(WorkerReviewTagOptionModel), {
      accessToken,
    });
  }

  get(accessToken: AccessToken, orderId: string) {
    return this.call('GET', path`/customer/orders/${orderId}/review`, CustomerWorkerReviewModel, {
      accessToken,
    });
  }

  create(accessToken: AccessToken, orderId: string, body: CustomerReviewDraft) {
    return this.call('POST', path`/customer/orders/${orderId}/review`, CustomerWorkerReviewModel, {
      accessToken,
      body,
    });
  }
}
