/*
 * Renders the page on which someone settles a payment by hand. The payment's scene picks title and
 * colour, while its status and the step table decide which buttons appear. Each button is a form
 * that posts to `/pay/<payment id>/<step>`; the script sends that post with `fetch` and then
 * reloads, so the page is rendered anew from whatever the step led to. Nothing here changes the
 * order or the payment.
 */
import { html } from 'hono/html';
import { canStep } from '../state-machine.ts';
import { type Order, type Payment, type PaymentStep, paymentSteps, totalOf } from './order.ts';

const providers: Readonly<Record<string, { readonly title: string; readonly colour: string }>> = {
  ALIPAY_NATIVE: { title: '支付宝', colour: '#1677ff' },
  APP_WECHAT_MINI_PROGRAM: { title: '微信支付', colour: '#07c160' },
  WECHAT_FRIEND_PAY: { title: '微信 · 帮好友付款', colour: '#07c160' },
};

/**
 * `CREATED` needs a key but no text: the page leaves its heading out for that status.
 */
const outcomes = {
  SUCCEEDED: '支付成功',
  FAILED: '支付失败',
  CLOSED: '支付已关闭',
  PROCESSING: '支付结果确认中',
  CREATED: '',
};

/** Stands in for the payment provider. Whoever opens it decides how the payment ends. */
export function paymentPage(order: Order, payment: Payment) {
  // A scene without an entry still gets a page, with a general title in dark grey.
  const { title, colour } = providers[payment.scene] ?? { title: '支付', colour: '#1f1f1f' };
  // The order counts: steps that `canStep` rules out drop away, and the style sheet gives the
  // first form that is left the provider's colour.
  const choices: readonly (readonly [PaymentStep, string])[] = [
    ['succeed', '确认付款'],
    ['fail', '余额不足，支付失败'],
    ['close', '放弃支付'],
    ['leaveOpen', '付了款，但结果迟迟不来'],
  ];
  // Prices are in cents, so 12800 shows as ¥128.00. Where the status is `CREATED`, the `&&` yields
  // false, which `html` renders as nothing.
  return html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <link rel="icon" href="data:," />
        <style>
          body { margin: 0; font: 16px/1.6 system-ui, sans-serif; color: #1f1f1f; background: #f5f5f5; text-align: center; }
          header { padding: 14px; color: #fff; background: ${colour}; }
          main { max-width: 420px; margin: 0 auto; padding: 32px 20px; }
          strong { display: block; font-size: 40px; line-height: 1.4; }
          button { width: 100%; min-height: 48px; margin-top: 12px; border: 0; border-radius: 8px; font: inherit; background: #fff; }
          form:first-of-type button { margin-top: 32px; color: #fff; background: ${colour}; }
          small { color: #8a8a8a; }
        </style>
      </head>
      <body>
        <header>${title}</header>
        <main>
          澜栖汇 · ${order.service.name}
          <strong>¥${(totalOf(order.price) / 100).toFixed(2)}</strong>
          <small>订单 ${order.orderNo}</small>
          ${payment.status !== 'CREATED' && html`<h2>${outcomes[payment.status]}</h2>`}
          ${choices
            .filter(([step]) => canStep(paymentSteps, payment, step))
            .map(
              ([step, text]) =>
                html`<form method="post" action="/pay/${payment.id}/${step}"><button>${text}</button></form>`,
            )}
          <p><small>演示页面，不会真的扣款</small></p>
        </main>
        <script>
          // Leaves no trace in the history: the app's way back stays as it was.
          addEventListener('submit', async (event) => {
            event.preventDefault();
            await fetch(event.target.action, { method: 'POST' });
            location.reload();
          });
        </script>
      </body>
    </html>`;
}
