import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/** Puts a text on the clipboard and says so: `copyText(order.orderNo, '订单号已复制')`. */
export async function copyText(text: string, message: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    if (!copyByCommand(text)) return CorvaneToast.show('复制失败，请重试');
  }
  CorvaneToast.success(message);
}

/** Many WebViews keep their clipboard from scripts, but let every page copy what a person has marked. */
function copyByCommand(text: string): boolean {
  const put = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    event.preventDefault();
  };
  document.addEventListener('copy', put);
  const isCopied = document.execCommand('copy');
  document.removeEventListener('copy', put);
  return isCopied;
}
