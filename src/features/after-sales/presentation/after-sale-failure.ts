/*
 * Shows a caught error of any type as a toast, worded by errorText.
 */
import { errorText } from '#core/errors/error-text.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

export const showAfterSaleFailure = (error: unknown) => CorvaneToast.show(errorText(error));
