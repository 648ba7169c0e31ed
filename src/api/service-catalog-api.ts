import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { ServiceItemPageModel } from './service-catalog-models.ts';

export class ServiceCatalogApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  /** Fifty services at a time, from page 1 on. */
  list(page: number) {
    return this.call('GET', path`/public/service-items`, ServiceItemPageModel, {
      query: { page, pageSize: 50 },
    });
  }
}
