import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/** What a customer reads when something about an order failed. */
export const orderFailureText = (error: unknown) =>
  errorText(error, '订单详情加载失败，请稍后重试', requestFailures);

export const showOrderFailure = (error: unknown) => CorvaneToast.show(orderFailureText(error));
