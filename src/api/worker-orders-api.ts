import { type AccessToken, Endpoint, nothing, type PageRequest, type Path, path } from './endpoint.ts';
import { FulfillmentOrderModel, FulfillmentOrderPageModel } from './fulfillment-order-models.ts';
import { compressedImageFiles } from './image-files.ts';
import { type JsonReader, optional } from './json/index.ts';
import { OrderServiceIncidentModel } from './order-service-incident-models.ts';
import { WorkerAfterSaleModel } from './worker-after-sales-models.ts';
import {
  WorkerArrivalLocationCheckModel,
  type WorkerPosition,
  WorkerServiceDisputeRefundPreviewModel,
  WorkerWorkbenchSummaryModel,
} from './worker-orders-models.ts';

type WorkerOrdersRequest = PageRequest & {
  readonly status?: string;
  readonly hasAfterSale?: boolean;
};

/** Steps of an order that take no more than saying so. */
type WorkerOrderAction = 'accept' | 'depart' | 'end-fulfillment' | 'resume-fulfillment';

/** A service starts with the customer's code, with a reason why there is none, or directly where that is allowed. */
export interface ServiceStart {
  readonly direct?: boolean;
  readonly serviceCode?: string;
  readonly exceptionReason?: string;
  readonly filePaths?: readonly string[];
}

/** Where the service ended, or why that is unknown. */
export type CompletionLocation = Partial<WorkerPosition> & { readonly locationUnavailableReason?: string };

/** Who is the reason that a visit is broken off. */
export type DisputeResponsibility = 'WORKER' | 'CUSTOMER';

/** Photos with what belongs to them. */
interface Upload {
  readonly fields: Readonly<Record<string, string | undefined>>;
  readonly filePaths: readonly string[];
  readonly timeout: string;
}

/** A technician's orders, from the offer to the last step. */
export class WorkerOrdersApi extends Endpoint {
  list(accessToken: AccessToken, query: WorkerOrdersRequest) {
    return this.call('GET', path`/worker/orders`, FulfillmentOrderPageModel, { accessToken, query });
  }

  get(accessToken: AccessToken, orderId: string) {
    return this.call('GET', path`/worker/orders/${orderId}`, FulfillmentOrderModel, { accessToken });
  }

  getWorkbenchSummary(accessToken: AccessToken) {
    return this.call('GET', path`/worker/workbench/summary`, WorkerWorkbenchSummaryModel, { accessToken });
  }

  reject(accessToken: AccessToken, orderId: string, reason: string) {
    return this.call('POST', path`/worker/orders/${orderId}/reject`, FulfillmentOrderModel, {
      accessToken,
      body: { reason },
    });
  }

  transition(
    accessToken: AccessToken,
    orderId: string,
    action: WorkerOrderAction,
    location?: WorkerPosition,
  ) {
    return this.call('POST', path`/worker/orders/${orderId}/${action}`, FulfillmentOrderModel, {
      accessToken,
      body: location && { location: positionBody(location) },
    });
  }

  checkArrivalLocation(accessToken: AccessToken, orderId: string) {
    return this.call(
      'POST',
      path`/worker/orders/${orderId}/arrival-location-check`,
      WorkerArrivalLocationCheckModel,
      { accessToken },
    );
  }

  confirmArrival(accessToken: AccessToken, orderId: string, filePaths: readonly string[], remark: string) {
    return this.#upload(accessToken, path`/worker/orders/${orderId}/arrive`, FulfillmentOrderModel, {
      fields: { remark: remark.trim() || undefined },
      filePaths,
      timeout: '到达凭证上传超时，请稍后重试',
    });
  }

  startService(
    accessToken: AccessToken,
    orderId: string,
    { direct = false, serviceCode, exceptionReason, filePaths = [] }: ServiceStart,
  ) {
    const indirectMethod = exceptionReason === undefined ? 'SERVICE_CODE' : 'EXCEPTION';
    return this.#upload(accessToken, path`/worker/orders/${orderId}/start-service`, FulfillmentOrderModel, {
      fields: {
        method: direct ? 'DIRECT' : indirectMethod,
        serviceCode,
        exceptionReason: exceptionReason?.trim(),
      },
      filePaths,
      timeout: '开始服务请求超时，请稍后重试',
    });
  }

  completeService(accessToken: AccessToken, orderId: string) {
    return this.call('POST', path`/worker/orders/${orderId}/complete`, FulfillmentOrderModel, {
      accessToken,
    });
  }

  submitCompletionLocation(accessToken: AccessToken, orderId: string, location: CompletionLocation) {
    return this.call('POST', path`/worker/orders/${orderId}/completion-location`, nothing, {
      accessToken,
      body: { ...positionBody(location), locationUnavailableReason: location.locationUnavailableReason },
    });
  }

  /** The customer sees the technician coming. */
  updateLiveLocation(accessToken: AccessToken, orderId: string, location: WorkerPosition) {
    return this.call('POST', path`/worker/orders/${orderId}/live-location`, nothing, {
      accessToken,
      body: positionBody(location),
    });
  }

  /** Most orders have none. */
  getServiceIncidentForOrder(accessToken: AccessToken, orderId: string) {
    return this.call(
      'GET',
      path`/worker/orders/${orderId}/service-incident`,
      optional(OrderServiceIncidentModel),
      { accessToken },
    );
  }

  startCustomerUnreachable(accessToken: AccessToken, orderId: string) {
    return this.call(
      'POST',
      path`/worker/orders/${orderId}/service-incidents/customer-unreachable`,
      OrderServiceIncidentModel,
      { accessToken },
    );
  }

  submitServiceIncident(
    accessToken: AccessToken,
    serviceIncidentId: string,
    filePaths: readonly string[],
    description: string,
  ) {
    const submission = path`/worker/service-incidents/${serviceIncidentId}/submit`;
    return this.#upload(accessToken, submission, OrderServiceIncidentModel, {
      fields: { description: description.trim() || undefined },
      filePaths,
      timeout: '凭证上传超时，请稍后重试',
    });
  }

  cancelServiceIncident(accessToken: AccessToken, serviceIncidentId: string) {
    return this.call(
      'POST',
      path`/worker/service-incidents/${serviceIncidentId}/cancel`,
      OrderServiceIncidentModel,
      { accessToken },
    );
  }

  previewServiceDispute(accessToken: AccessToken, orderId: string, responsibility: DisputeResponsibility) {
    return this.call(
      'GET',
      path`/worker/orders/${orderId}/service-disputes/refund-preview`,
      WorkerServiceDisputeRefundPreviewModel,
      { accessToken, query: { responsibility } },
    );
  }

  createServiceDispute(
    accessToken: AccessToken,
    orderId: string,
    responsibility: DisputeResponsibility,
    reasonText: string,
  ) {
    return this.call('POST', path`/worker/orders/${orderId}/service-disputes`, WorkerAfterSaleModel, {
      accessToken,
      body: { responsibility, reasonText: reasonText.trim() || undefined },
    });
  }

  async #upload<Result>(
    accessToken: AccessToken,
    path: Path,
    result: JsonReader<Result, unknown>,
    { fields, filePaths, timeout }: Upload,
  ) {
    return this.call('POST', path, result, {
      accessToken,
      form: { fields, files: await compressedImageFiles('files', filePaths) },
      failureTexts: { timeout },
    });
  }
}

const positionBody = ({
  latitude,
  longitude,
  accuracyMeters,
  locationAcquiredAt,
}: Partial<WorkerPosition>) => ({ latitude, longitude, accuracyMeters, locationAcquiredAt });
