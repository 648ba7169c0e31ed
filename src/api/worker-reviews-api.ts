import { type WorkerReviewFeedback, WorkerReviewFeedbackResult } from './customer-workers-models.ts';
import { type AccessToken, Endpoint, type PageRequest, type Path, path, shortTimeoutMs } from './endpoint.ts';
import { property, wholeNumber } from './json/index.ts';
import { WorkerReviewPageModel } from './worker-reviews-models.ts';

const filterCodes = {
  all: 'ALL',
  fiveStar: 'FIVE_STAR',
  withContent: 'WITH_CONTENT',
  lowScore: 'LOW_SCORE',
} as const;
export type WorkerReviewFilter = keyof typeof filterCodes;

const feedbackCodes: Readonly<Record<WorkerReviewFeedback, string>> = {
  useful: 'USEFUL',
  notUseful: 'NOT_USEFUL',
};

/** What customers wrote about technicians. */
export class WorkerReviewsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  /** Of the signed-in technician. */
  list(accessToken: AccessToken, filter: WorkerReviewFilter, page: PageRequest) {
    return this.#reviews(accessToken, path`/worker/reviews`, filter, page);
  }

  /** Of any technician, as a customer sees them. */
  listCustomerWorker(
    accessToken: AccessToken,
    workerNo: string,
    filter: WorkerReviewFilter,
    page: PageRequest,
  ) {
    return this.#reviews(accessToken, path`/customer/workers/${workerNo}/reviews`, filter, page);
  }

  /** Returns the new number of views. */
  recordCustomerReviewView(accessToken: AccessToken, workerNo: string, reviewId: string) {
    return this.call(
      'POST',
      path`/customer/workers/${workerNo}/reviews/${reviewId}/view`,
      property('viewCount', wholeNumber),
      { accessToken, failureTexts: { timeout: '评价浏览记录提交超时', format: '评价浏览记录响应异常' } },
    );
  }

  /** The customer's vote about a review; no feedback takes it back. */
  updateCustomerReviewFeedback(
    accessToken: AccessToken,
    workerNo: string,
    reviewId: string,
    feedback: WorkerReviewFeedback | undefined,
  ) {
    return this.call(
      'PUT',
      path`/customer/workers/${workerNo}/reviews/${reviewId}/feedback`,
      WorkerReviewFeedbackResult,
      {
        accessToken,
        body: { value: feedback ? feedbackCodes[feedback] : null },
        failureTexts: { timeout: '评价反馈提交超时', format: '评价反馈响应异常' },
      },
    );
  }

  #reviews(
    accessToken: AccessToken,
    path: Path,
    filter: WorkerReviewFilter,
    { page, pageSize }: PageRequest,
  ) {
    return this.call('GET', path, WorkerReviewPageModel, {
      accessToken,
      query: { page, pageSize, filter: filterCodes[filter] },
      failureTexts: { timeout: '评价加载超时，请稍后重试', format: '评价数据异常，请稍后重试' },
    });
  }
}
