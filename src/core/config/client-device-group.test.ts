import { expect, test } from 'vitest';
import { resolveClientDeviceGroup } from './client-device-group.ts';

test.each([
  [{ brand: 'HONOR', osName: 'HarmonyOS' }, 'harmonyos'],
  [{ brand: ' Redmi ', manufacturer: 'Xiaomi' }, 'xiaomi'],
  [{ brand: 'iQOO' }, 'vivo'],
  [{ brand: 'samsung', manufacturer: 'HUAWEI' }, 'huawei'],
  [{ brand: 'samsung' }, 'other_android'],
  [{ brand: 'constructor' }, 'other_android'],
  [{ brand: 'Unknown', osName: 'Android' }, undefined],
])('%o belongs to %s', (device, group) => {
  expect(resolveClientDeviceGroup(device)).toBe(group);
});
