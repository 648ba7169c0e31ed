import { afterEach, expect, test, vi } from 'vitest';
import { HostError, HostMethodMissing, host } from '#platform/host/index.ts';
import { readDeviceHardwareInfo } from './device-hardware-info.ts';

const device = { brand: ' ', manufacturer: 'HUAWEI', model: 'ALN-AL00', androidRelease: '12' };

/** A host that answers for the device and as told for its system. */
function hostWith(systemInfo: () => unknown) {
  vi.spyOn(host, 'invoke').mockImplementation(
    async (_, method) => (method === 'getDeviceInfo' ? device : systemInfo()) as never,
  );
}

const fail = (error: Error) => () => {
  throw error;
};

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('the system says what it is besides Android', async () => {
  hostWith(() => ({ osName: 'HarmonyOS', osVersion: '4.2', modelName: 'Mate 60 Pro' }));
  expect(JSON.stringify(await readDeviceHardwareInfo())).toBe(
    '{"brand":null,"manufacturer":"HUAWEI","model":"ALN-AL00","modelName":"Mate 60 Pro",' +
      '"osName":"HarmonyOS","osVersion":"4.2","androidVersion":"12"}',
  );
});

test('a host that never answers holds nothing up', async () => {
  vi.useFakeTimers();
  hostWith(() => new Promise(() => {}));
  const system = readDeviceHardwareInfo();
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await system).toMatchObject({ manufacturer: 'HUAWEI', osName: 'Android' });

  vi.spyOn(host, 'invoke').mockReturnValue(new Promise(() => {}) as never);
  const device = readDeviceHardwareInfo();
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await device).toMatchObject({ manufacturer: null, osName: null });
});

test.each([
  [() => null, 'Android'],
  [fail(new HostMethodMissing('app_config', 'getDeviceSystemInfo')), 'Android'],
  [fail(new HostError('FAILED')), 'Android'],
  [fail(new Error('broken')), null],
])('whatever fails, there is an answer', async (systemInfo, osName) => {
  hostWith(systemInfo);
  expect(await readDeviceHardwareInfo()).toMatchObject({ osName, modelName: null });
});
