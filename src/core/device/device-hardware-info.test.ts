import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HostError, HostMethodMissing } from '#platform/host/index.ts';

const device = { brand: ' ', manufacturer: 'HUAWEI', model: 'ALN-AL00', androidRelease: '12' };

/** What a newly started app reads from a host that answers so. */
async function read(systemInfo: () => unknown, deviceInfo: () => unknown = () => device) {
  vi.resetModules();
  const { host } = await import('#platform/host/index.ts');
  vi.spyOn(host, 'invoke').mockImplementation(
    async (_, method) => (method === 'getDeviceInfo' ? deviceInfo() : systemInfo()) as never,
  );
  const { readDeviceHardwareInfo } = await import('./device-hardware-info.ts');
  const reading = readDeviceHardwareInfo();
  await vi.advanceTimersByTimeAsync(2_000);
  return reading;
}

const fail = (error: Error) => () => {
  throw error;
};
const never = () => new Promise(() => {});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('the system says what it is besides Android', async () => {
  const system = { osName: 'HarmonyOS', osVersion: '4.2', modelName: 'Mate 60 Pro' };
  expect(JSON.stringify(await read(() => system))).toBe(
    '{"brand":null,"manufacturer":"HUAWEI","model":"ALN-AL00","modelName":"Mate 60 Pro",' +
      '"osName":"HarmonyOS","osVersion":"4.2","androidVersion":"12"}',
  );
});

test('a host that never answers holds nothing up', async () => {
  expect(await read(never)).toMatchObject({ manufacturer: 'HUAWEI', osName: 'Android' });
  expect(await read(never, never)).toMatchObject({ manufacturer: null, osName: null });
});

test.each([
  () => null,
  fail(new HostMethodMissing('app_config', 'getDeviceSystemInfo')),
  fail(new HostError('FAILED')),
])('whatever fails, there is an answer', async (systemInfo) => {
  expect(await read(systemInfo)).toMatchObject({ osName: 'Android', modelName: null });
});
