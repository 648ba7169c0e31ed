import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/** Puts a text on the clipboard and says so: `copyText(order.orderNo, '订单号已复制')`. */
export async function copyText(text: string, message: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    CorvaneToast.success(message);
  } catch {
    CorvaneToast.show('复制失败，请重试');
  }
}
