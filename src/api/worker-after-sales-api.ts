import { type AccessToken, Endpoint, letterTimeoutMs, type PageRequest, path } from './endpoint.ts';
import { compressedImageFiles } from './image-files.ts';
import { WorkerAfterSaleModel, WorkerAfterSalePageModel } from './worker-after-sales-models.ts';

/** The keyword may be the number of an order. */
type WorkerAfterSalesRequest = PageRequest & { readonly status?: string; readonly keyword?: string };

export interface WorkerAfterSaleAnswer {
  readonly decision: 'AGREE' | 'REJECT';
  readonly statement: string;
  readonly filePaths: readonly string[];
}

/** After-sales of a technician's orders. */
export class WorkerAfterSalesApi extends Endpoint {
  list(accessToken: AccessToken, { page, pageSize, status, keyword }: WorkerAfterSalesRequest) {
    return this.call('GET', path`/worker/after-sales`, WorkerAfterSalePageModel, {
      accessToken,
      query: { page, pageSize, status: status || undefined, keyword: keyword?.trim() || undefined },
    });
  }

  get(accessToken: AccessToken, afterSaleId: string) {
    return this.call('GET', path`/worker/after-sales/${afterSaleId}`, WorkerAfterSaleModel, { accessToken });
  }

  async respond(
    accessToken: AccessToken,
    afterSaleId: string,
    { decision, statement, filePaths }: WorkerAfterSaleAnswer,
  ) {
    return this.call('POST', path`/worker/after-sales/${afterSaleId}/response`, WorkerAfterSaleModel, {
      accessToken,
      form: {
        fields: { decision, statement: statement.trim() },
        files: await compressedImageFiles('files', filePaths),
      },
      timeoutMs: letterTimeoutMs,
      failureTexts: { timeout: '凭证上传超时，请稍后重试' },
    });
  }

  /** Takes back the technician's own wish to cancel. */
  withdraw(accessToken: AccessToken, afterSaleId: string) {
    return this.call('POST', path`/worker/after-sales/${afterSaleId}/withdraw`, WorkerAfterSaleModel, {
      accessToken,
    });
  }

  /** Asks the platform to decide on a cancellation that the customer has refused. */
  requestCancellationReview(accessToken: AccessToken, afterSaleId: string) {
    const review = path`/worker/after-sales/${afterSaleId}/cancellation-review`;
    return this.call('POST', review, WorkerAfterSaleModel, { accessToken });
  }

  downloadEvidence(accessToken: AccessToken, afterSaleId: string, evidenceId: string) {
    const picture = path`/worker/after-sales/${afterSaleId}/evidence/${evidenceId}/content`;
    return this.callForBytes(picture, 'image/*', {
      accessToken,
      failureTexts: { timeout: '售后图片凭证加载超时', format: '售后图片凭证加载失败' },
    });
  }
}
