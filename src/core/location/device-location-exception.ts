import { CodedError } from '#core/errors/readable-error.ts';

/** The device can't be located, or must not be. The code may also be one of the backend or the host. */
export class DeviceLocationException extends CodedError {
  override readonly name = 'DeviceLocationException';
}

const accessCodes = new Set([
  'LOCATION_SERVICE_DISABLED',
  'LOCATION_PERMISSION_DENIED',
  'LOCATION_PERMISSION_DENIED_FOREVER',
  'LOCATION_PRECISE_PERMISSION_REQUIRED',
]);

/** Whether only the system's settings or a permission help, not another try. */
export const isLocationAccessError = (error: unknown) =>
  error instanceof DeviceLocationException && accessCodes.has(error.code);
