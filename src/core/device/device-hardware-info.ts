import type { DeviceInfo } from '#platform/host/contract.ts';
import { host } from '#platform/host/index.ts';
import { PhoneFact } from './phone-fact.ts';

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

const device = new PhoneFact(() => host.invoke('cn.kestrafe.customer/platform', 'getDeviceInfo'));
/** Only some hosts know more about the system than Android does. */
const system = new PhoneFact(() => host.invoke('cn.kestrafe.customer/app_config', 'getDeviceSystemInfo'));

/** Never fails: what the phone hasn't said by then is `null`. */
export async function readDeviceHardwareInfo(): Promise<DeviceHardwareInfo> {
  const [ofDevice, ofSystem] = await Promise.all([device.read(), system.read()]);
  return ofDevice ? describeHardware(ofDevice, ofSystem ?? {}) : nothingKnown;
}

/** Settles when the phone has said all that it will. */
export const deviceHardwareSettled = () => Promise.all([device.settled(), system.settled()]);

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

const textOrNull = (value: unknown) => (typeof value === 'string' && value.trim()) || null;
