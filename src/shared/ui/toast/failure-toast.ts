import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { CorvaneToast } from './corvane-toast.ts';

/** Returns what says why something failed. It takes the same as `errorText` after the error. */
export const failureToast =
  (otherwise?: string, kinds?: Parameters<typeof errorText>[2]) => (error: unknown) =>
    CorvaneToast.info(errorText(error, otherwise, kinds));

/** The same where only what the backend says is worth reading. */
export const requestToast = (otherwise?: string) => failureToast(otherwise, requestFailures);
