import { ReadableError } from '#core/errors/readable-error.ts';

/** The device can't be located, or must not be. */
export class DeviceLocationException extends ReadableError {
  override readonly name = 'DeviceLocationException';
  /** `LOCATION_TIMEOUT` and the like, or what the backend or the host called it. */
  readonly code: string;

  constructor(code: string, message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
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
