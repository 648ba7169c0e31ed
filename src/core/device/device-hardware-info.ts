import { OperationTimeoutException } from '#api/client/errors.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import type { DeviceInfo } from '#platform/host/contract.ts';
import { HostError, HostMethodMissing, host } from '#platform/host/index.ts';

/** What is known about this device, in the form in which the backend takes it. */
export interface DeviceHardwareInfo {
  readonly brand: string | null;
  readonly manufacturer: string | null;
  /** Brand and model. */
  readonly model: string | null;
  /** The name that the device is sold under. */
  readonly modelName: string | null;
  readonly osName: 'HarmonyOS' | 'Android' | null;
  readonly osVersion: string | null;
  readonly androidVersion: string | null;
}

const nothingKnown: DeviceHardwareInfo = {
  brand: null,
  manufacturer: null,
  model: null,
  modelName: null,
  osName: null,
  osVersion: null,
  androidVersion: null,
};

/** The first request to the backend waits for both answers. */
const answerLimitMs = 2_000;

/** Never fails: what can't be read is `null`. */
export async function readDeviceHardwareInfo(): Promise<DeviceHardwareInfo> {
  try {
    const device = await withTimeLimit(
      answerLimitMs,
      host.invoke('cn.kestrafe.customer/platform', 'getDeviceInfo'),
    );
    return describeHardware(device, await readSystemInfo());
  } catch {
    return nothingKnown;
  }
}

function describeHardware(device: DeviceInfo, system: Readonly<Record<string, unknown>>): DeviceHardwareInfo {
  const isHarmony = system.osName === 'HarmonyOS';
  const androidVersion = textOrNull(device.androidRelease);
  return {
    brand: textOrNull(device.brand),
    manufacturer: textOrNull(device.manufacturer),
    model: textOrNull(`${device.brand} ${device.model}`),
    modelName: textOrNull(system.modelName),
    osName: isHarmony ? 'HarmonyOS' : 'Android',
    osVersion: isHarmony ? textOrNull(system.osVersion) : androidVersion,
    androidVersion,
  };
}

/** Only some hosts know more about the system than Android does. */
async function readSystemInfo() {
  try {
    const system = host.invoke('cn.kestrafe.customer/app_config', 'getDeviceSystemInfo');
    return (await withTimeLimit(answerLimitMs, system)) ?? {};
  } catch (error) {
    const expected = [HostError, HostMethodMissing, OperationTimeoutException];
    if (expected.some((kind) => error instanceof kind)) return {};
    throw error;
  }
}

const textOrNull = (value: unknown) => (typeof value === 'string' && value.trim()) || null;
