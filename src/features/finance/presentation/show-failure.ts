/*
 * Turns a caught error into readable text and shows it as a toast.
 */
import { errorText } from '#core/errors/error-text.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

export const showFailure = (error: unknown) => CorvaneToast.info(errorText(error));
