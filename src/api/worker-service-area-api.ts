import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { WorkerServiceAreaModel } from './worker-service-area-models.ts';

export interface ServiceAreaDraft {
  readonly latitude: number;
  readonly longitude: number;
  readonly locationName: string;
  readonly serviceRegion?: Readonly<Record<string, string>>;
  readonly radiusMeters: number;
}

/** Where a technician works. Every answer is the whole area. */
export class WorkerServiceAreaApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  get(accessToken: AccessToken) {
    return this.call('GET', path`/worker/service-area`, WorkerServiceAreaModel, { accessToken });
  }

  save(accessToken: AccessToken, area: ServiceAreaDraft) {
    return this.call('PUT', path`/worker/service-area`, WorkerServiceAreaModel, { accessToken, body: area });
  }

  /** Takes orders, or rests. */
  updateWorkStatus(accessToken: AccessToken, status: 'AVAILABLE' | 'OFFLINE') {
    return this.call('PUT', path`/worker/work-status`, WorkerServiceAreaModel, {
      accessToken,
      body: { status },
    });
  }
}
