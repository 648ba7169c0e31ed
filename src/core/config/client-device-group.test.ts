import { expect, test, vi } from 'vitest';
import { host } from '#platform/host/index.ts';
import { Container } from '#runtime/providers/index.ts';
import { clientDeviceGroupProvider, resolveClientDeviceGroup } from './client-device-group.ts';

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

test('a phone that says what it is only when it is asked again belongs to its group from then on', async () => {
  vi.useFakeTimers();
  const invoke = vi.spyOn(host, 'invoke').mockResolvedValue({ brand: 'OPPO' });
  const noAnswer = () => new Promise((_, fail) => setTimeout(fail, 2_600, new Error('no answer')));
  for (const _ of ['device', 'system']) invoke.mockImplementationOnce(noAnswer as never);
  const container = new Container([]);
  container.listen(clientDeviceGroupProvider, () => {});
  await vi.advanceTimersByTimeAsync(2_000);
  expect(container.read(clientDeviceGroupProvider)).toMatchObject({ hasValue: true, value: undefined });
  await vi.advanceTimersByTimeAsync(600);
  expect(await container.outcome(clientDeviceGroupProvider)).toBe('oppo');
  container.dispose();
  vi.restoreAllMocks();
  vi.useRealTimers();
});
