import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { RegionCodeListModel } from './region-codes-models.ts';

export class RegionCodesApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = {
    timeout: '地区加载超时，请稍后重试',
    format: '地区数据响应异常，请稍后重试',
  };

  /** One level of the regions; the provinces when no parent is given. */
  listChildren(parentCode?: string) {
    return this.call('GET', path`/public/region-codes`, RegionCodeListModel, { query: { parentCode } });
  }
}
