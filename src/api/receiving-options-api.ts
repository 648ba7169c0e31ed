import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { itemsOf, property, text } from './json/index.ts';

export class ReceivingOptionsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = {
    timeout: '银行列表加载超时，请稍后重试',
    format: '银行列表响应异常，请稍后重试',
  };

  /** The names of the banks that money can be paid out to. */
  listBankOptions() {
    return this.call('GET', path`/public/receiving/bank-options`, itemsOf(property('name', text)));
  }
}
