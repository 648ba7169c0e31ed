import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

export const tellCancelled = () => CorvaneToast.success('订单已取消，退款正在原路退回');

/** Whoever has left the page would wait for a refund in vain. */
export const cancellationElsewhere = { tellsElsewhere: '订单可能未取消，请返回订单查看' };
