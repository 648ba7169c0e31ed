/*
 * Turns one measurement of the device into the location that is sent with a completed service: a
 * position if it comes in time, otherwise one of five reasons that `unavailableReason` derives
 * from the error.
 */
import { OperationTimeoutException } from '#api/client/errors.ts';
import type { CompletionLocation } from '#api/worker-orders-api.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { DeviceLocationException } from '#core/location/device-location-exception.ts';
import type { DeviceLocationService } from '#core/location/device-location-service.ts';
import { positionOf } from './worker-position.ts';

/** Where the technician is as a service ends, or why that is unknown. Never fails, and takes 10 s at most. */
export async function captureWorkerCompletionLocation(
  device: DeviceLocationService,
): Promise<CompletionLocation> {
  try {
    const observation = device.getCurrentObservationGcj02('businessVerificationPrecise', true);
    // Awaited inside the `try`, so that a late or failed measurement becomes a reason instead of a
    // rejection.
    return positionOf(await withTimeLimit(10_000, observation));
  } catch (error) {
    return { locationUnavailableReason: unavailableReason(error) };
  }
}

function unavailableReason(error: unknown) {
  if (error instanceof OperationTimeoutException) return 'TIMEOUT';
  if (!(error instanceof DeviceLocationException)) return 'UNKNOWN';
  // Part of a code is enough here, while `LOCATION_SERVICE_DISABLED` has to match as a whole.
  if (error.code.includes('PERMISSION_DENIED')) return 'PERMISSION_DENIED';
  if (error.code === 'LOCATION_SERVICE_DISABLED') return 'SERVICE_DISABLED';
  return error.code.includes('TIMEOUT') ? 'TIMEOUT' : 'UNAVAILABLE';
}
