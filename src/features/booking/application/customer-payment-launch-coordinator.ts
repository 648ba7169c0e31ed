import { isOutOfReach } from '#api/client/errors.ts';
import { type CustomerOrderCheckoutModel, isWechatMiniProgram } from '#api/customer-orders-models.ts';
import {
  type WechatMiniProgramEnvironment,
  type WechatOpenSdk,
  WechatOpenSdkException,
  wechatOpenSdkProvider,
} from '#core/wechat/wechat-open-sdk.ts';
import type { WechatOpenSdkEvent } from '#core/wechat/wechat-open-sdk-event.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { effectOf, provider } from '#runtime/providers/index.ts';
import { type CustomerPaymentLaunchResult, customerPaymentLaunchState } from '../domain/payment.ts';
import type { QueryPayment } from './checkout.ts';

const longestPaymentMs = 600_000;
const longestLaunchMs = 10_000;
/** The clocks behind WeChat's callbacks and this page may differ a little. */
const callbackToleranceMs = 2000;
const pausesBeforeQueriesMs = [0, 2000, 3000];

/** What is needed of WeChat for a payment. */
type PaymentWechat = Pick<WechatOpenSdk, 'isWechatInstalled' | 'launchMiniProgram' | 'events'>;

/** Sends the customer to WeChat to pay, and finds out from the backend what came of a payment. */
export class CustomerPaymentLaunchCoordinator {
  readonly #wechat: PaymentWechat;
  readonly #lifecycle: Pick<typeof lifecycle, 'listen'>;

  constructor(wechat: PaymentWechat, appLifecycle: Pick<typeof lifecycle, 'listen'> = lifecycle) {
    this.#wechat = wechat;
    this.#lifecycle = appLifecycle;
  }

  async launchAndConfirm(
    checkout: CustomerOrderCheckoutModel,
    query: QueryPayment,
  ): Promise<CustomerPaymentLaunchResult> {
    const target = checkout.payment?.launchTarget;
    if (!target || !isWechatMiniProgram(target)) {
      throw new WechatOpenSdkException('PAYMENT_LAUNCH_TARGET_MISSING', '支付渠道暂未返回可用的微信支付参数');
    }
    // Where the phone doesn't say, the launch tells.
    if (!(await this.#wechat.isWechatInstalled().catch(() => true))) {
      throw new WechatOpenSdkException('WECHAT_NOT_INSTALLED', '请先安装微信后再支付');
    }
    const { userName, path } = target;
    const environment = environments[target.environment] ?? 'release';
    const callbackError = await this.#visitWechat(async () => {
      const { accepted } = await this.#wechat.launchMiniProgram({ userName, path, environment });
      if (accepted) return;
      throw new WechatOpenSdkException('WECHAT_MINI_PROGRAM_LAUNCH_REJECTED', '微信未接受支付小程序拉起请求');
    });
    return this.confirmPayment(checkout, query, callbackError);
  }

  /**
   * Asks up to three times how the payment ended. What the backend knows for sure counts more than what WeChat said.
   * Phones often have no connection yet when the customer comes back: that says nothing of the payment, and whoever
   * reads that something has failed pays again.
   */
  async confirmPayment(
    before: CustomerOrderCheckoutModel,
    query: QueryPayment,
    callbackError?: WechatOpenSdkException,
  ): Promise<CustomerPaymentLaunchResult> {
    let checkout = before;
    for (const pauseMs of pausesBeforeQueriesMs) {
      if (pauseMs > 0) await new Promise((resolve) => setTimeout(resolve, pauseMs));
      const answer = await query(before.id).catch((error) => {
        // This phone, too, may have been too slow to ask.
        if (!isOutOfReach(error) && effectOf(error) !== 'unknown') throw error;
      });
      if (!answer) continue;
      checkout = answer;
      if (checkout.id !== before.id) {
        throw new WechatOpenSdkException('PAYMENT_ORDER_MISMATCH', '支付订单查询结果不匹配，请重新打开订单');
      }
      const state = customerPaymentLaunchState(checkout);
      if (state !== 'processing') return { state, checkout };
    }
    if (callbackError) throw callbackError;
    return { state: 'processing', checkout };
  }

  /** Waits until the customer is back, and returns what WeChat complained of. */
  async #visitWechat(launch: () => Promise<void>): Promise<WechatOpenSdkException | undefined> {
    const startedAt = Date.now();
    let hasLeft = false;
    const stops: (() => void)[] = [];
    const after = (delayMs: number, action: () => void) => {
      const timer = setTimeout(action, delayMs);
      stops.push(() => clearTimeout(timer));
    };
    try {
      return await new Promise<WechatOpenSdkException | undefined>((comeBack, fail) => {
        after(longestPaymentMs, () => comeBack(undefined));
        after(longestLaunchMs, () => {
          if (!hasLeft) comeBack(launchTimeout());
        });
        stops.push(
          this.#wechat.events((event) => {
            const { type, isMiniProgramReturn, receivedAt } = event;
            const isOfEarlierLaunch =
              receivedAt !== undefined && receivedAt.getTime() < startedAt - callbackToleranceMs;
            if (isOfEarlierLaunch || !(isMiniProgramReturn || type === 'SDK_CALLBACK_INVALID')) return;
            comeBack(callbackErrorOf(event));
          }),
          this.#lifecycle.listen((state) => {
            if (state !== 'resumed') hasLeft = true;
            else if (hasLeft) comeBack(undefined);
          }),
        );
        launch().catch(fail);
      });
    } finally {
      for (const stop of stops) stop();
    }
  }
}

export const customerPaymentLaunchCoordinatorProvider = provider(
  'customerPaymentLaunchCoordinator',
  (ref) => new CustomerPaymentLaunchCoordinator(ref.read(wechatOpenSdkProvider)),
);

const environments = lookupTable<WechatMiniProgramEnvironment>({
  TEST: 'test',
  PREVIEW: 'preview',
});

const launchTimeout = () =>
  new WechatOpenSdkException(
    'WECHAT_MINI_PROGRAM_LAUNCH_TIMEOUT',
    '未能打开微信支付，请确认微信可正常使用后重试',
  );

function callbackErrorOf({ type, errorCode }: WechatOpenSdkEvent): WechatOpenSdkException | undefined {
  if (type === 'SDK_CALLBACK_INVALID') {
    return new WechatOpenSdkException(
      'WECHAT_CALLBACK_INVALID',
      '微信返回结果无法识别，请在订单页查询支付结果',
    );
  }
  if (!errorCode) return undefined;
  const [code, message] = callbackErrors[errorCode] ?? [
    'WECHAT_MINI_PROGRAM_RETURN_FAILED',
    '微信支付小程序打开失败，请稍后重试或联系客服',
  ];
  return new WechatOpenSdkException(code, message);
}

const callbackErrors: Readonly<Record<number, readonly [string, string]>> = {
  [-5]: ['WECHAT_MINI_PROGRAM_UNSUPPORTED', '当前微信版本不支持支付小程序，请升级微信后重试'],
  [-2]: ['WECHAT_PAYMENT_CANCELLED', '已取消微信支付，可在订单页继续支付'],
};
