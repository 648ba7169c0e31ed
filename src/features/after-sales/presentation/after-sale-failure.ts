import { errorText } from '#core/errors/error-text.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

export const showAfterSaleFailure = (error: unknown) => CorvaneToast.show(errorText(error));

/** What a technician does with an after-sale decides about money: whoever has left hears that it may not be done. */
export const answerElsewhere = { tellsElsewhere: '售后处理可能未提交，请返回售后查看' };
