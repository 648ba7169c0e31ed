import { deviceHardwareSettled, readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { asyncProvider } from '#runtime/providers/index.ts';

/** The device families that the backend distinguishes, as it writes them. */
export const clientDeviceGroups = [
  'apple',
  'harmonyos',
  'huawei',
  'honor',
  'xiaomi',
  'vivo',
  'oppo',
  'other_android',
] as const;
export type ClientDeviceGroup = (typeof clientDeviceGroups)[number];

const groupsByMaker = lookupTable<ClientDeviceGroup>({
  honor: 'honor',
  huawei: 'huawei',
  xiaomi: 'xiaomi',
  redmi: 'xiaomi',
  poco: 'xiaomi',
  vivo: 'vivo',
  iqoo: 'vivo',
  oppo: 'oppo',
});

interface DeviceMakers {
  readonly brand?: string | null;
  readonly manufacturer?: string | null;
  readonly osName?: string | null;
}

/** The group of a device, or `undefined` when nothing about the device is known. */
export function resolveClientDeviceGroup({ brand, manufacturer, osName }: DeviceMakers) {
  if (plain(osName) === 'harmonyos') return 'harmonyos';
  const makers = [plain(brand), plain(manufacturer)].filter((maker) => maker && maker !== 'unknown');
  const known = makers.find((maker) => maker in groupsByMaker);
  if (known) return groupsByMaker[known];
  return makers.length > 0 ? 'other_android' : undefined;
}

const plain = (name: string | null | undefined) => name?.trim().toLowerCase() ?? '';

/** `undefined` while the phone hasn't said what it is. */
export const readClientDeviceGroup = async () => resolveClientDeviceGroup(await readDeviceHardwareInfo());

/** A phone that answers late, or only when it is asked again, still gets what its group may use. */
export const clientDeviceGroupProvider = asyncProvider(
  'clientDeviceGroup',
  async (ref) => {
    const group = await readClientDeviceGroup();
    void deviceHardwareSettled().then(async () => {
      if ((await readClientDeviceGroup()) !== group) ref.invalidateSelf();
    });
    return group;
  },
  { keep: true },
);
