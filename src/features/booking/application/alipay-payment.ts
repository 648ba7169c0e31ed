import type { AlipaySites } from '#core/config/app-config.ts';
import { alipayExternalNavigation } from '#core/payments/alipay-navigation-policy.ts';
import { type Host, host, type WebViewEvent } from '#platform/host/index.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { StateHolder } from '#runtime/state-holder.ts';

const longestLoadMs = 30_000;

interface AlipayPaymentState {
  readonly isLoading: boolean;
  readonly errorText?: string;
  /** Counts how often the payment page was opened. */
  readonly attempt: number;
}

/** Follows what becomes of a payment page, and goes on in the Alipay app when the page asks for it. */
export class AlipayPayment extends StateHolder<AlipayPaymentState> {
  readonly #sites: AlipaySites;
  readonly #finish: () => void;
  readonly #host: Pick<Host, 'invoke'>;
  readonly #stopListening: () => void;
  #loadTimer?: ReturnType<typeof setTimeout>;
  /** In the Alipay app, or on the way there. */
  #isAppOpened = false;
  #hasLeft = false;

  /** `finish` is called when the customer comes back from the Alipay app. */
  constructor(
    sites: AlipaySites,
    finish: () => void,
    phone: Pick<Host, 'invoke'> = host,
    appLifecycle: Pick<typeof lifecycle, 'listen'> = lifecycle,
  ) {
    super({ isLoading: true, attempt: 1 });
    this.#sites = sites;
    this.#finish = finish;
    this.#host = phone;
    this.#startLoadTimer();
    this.#stopListening = appLifecycle.listen((state) => {
      // Out of sight neither the page nor the timer gets on.
      clearTimeout(this.#loadTimer);
      if (state !== 'resumed') this.#hasLeft ||= this.#isAppOpened;
      else if (this.#hasLeft) this.#finish();
      else if (this.state.isLoading) this.#startLoadTimer();
    });
  }

  readonly receive = (event: WebViewEvent): void => {
    if (this.state.errorText) return;
    if (event.type === 'loaded') {
      clearTimeout(this.#loadTimer);
      this.update({ isLoading: false });
    } else if (event.type === 'failed') {
      this.#fail(event.status ? '支付页面暂不可用，请稍后重试' : '支付页面加载失败，请检查网络后重试');
    } else if (event.mainFrame) {
      const appLink = alipayExternalNavigation(event.url, this.#sites);
      if (appLink) void this.#openApp(appLink);
      else this.#fail('支付页面跳转异常，请返回订单查看支付结果');
    }
  };

  readonly retry = (): void => {
    this.#hasLeft = false;
    this.#isAppOpened = false;
    this.#startLoadTimer();
    this.update({ isLoading: true, errorText: undefined, attempt: this.state.attempt + 1 });
  };

  dispose(): void {
    clearTimeout(this.#loadTimer);
    this.#stopListening();
  }

  /** The page may ask several times. */
  async #openApp(url: string) {
    if (this.#isAppOpened) return;
    this.#isAppOpened = true;
    const failure = await this.#host.invoke('cn.kestrafe.customer/platform', 'openLink', { url }).then(
      (isOpened) => (isOpened ? undefined : '无法打开支付宝，请确认已安装支付宝后重试'),
      () => '无法打开支付宝，请稍后重试',
    );
    if (!failure) return;
    this.#isAppOpened = false;
    this.#fail(failure);
  }

  #startLoadTimer() {
    clearTimeout(this.#loadTimer);
    this.#loadTimer = setTimeout(() => {
      if (!this.#isAppOpened) this.#fail('支付页面加载超时，请检查网络后重试');
    }, longestLoadMs);
  }

  #fail(errorText: string) {
    clearTimeout(this.#loadTimer);
    this.#hasLeft = false;
    this.update({ isLoading: false, errorText });
  }
}
