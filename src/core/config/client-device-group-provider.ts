import { asyncProvider } from '#runtime/providers/index.ts';
import { readClientDeviceGroup } from './client-device-group.ts';

export const clientDeviceGroupProvider = asyncProvider('clientDeviceGroup', readClientDeviceGroup, {
  keep: true,
});
