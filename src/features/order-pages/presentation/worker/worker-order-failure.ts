/*
 * Turns a failure into text for the technician by handing errorText the three exception types used
 * here: API, connection and device location. The toast helper passes no fallback text, so
 * errorText decides what other errors say.
 */
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';

/** What a technician reads when something about an order failed. */
export const workerOrderFailureText = (error: unknown, otherwise?: string) =>
  errorText(error, otherwise, [ApiException, ApiConnectionException, DeviceLocationException]);

export const showWorkerOrderFailure = (error: unknown) => CorvaneToast.show(workerOrderFailureText(error));
