import { expect, test, vi } from 'vitest';
import { memorySecureStorage } from '#platform/secure-storage/index.ts';
import { DeviceIdProvider } from './device-id-provider.ts';

test('an installation gets one id and keeps it', async () => {
  const storage = memorySecureStorage({ 'device.installationId': '' });
  const ids = new DeviceIdProvider(storage);
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  await expect(ids.getOrCreate()).rejects.toThrow('disk full');

  const [one, other] = await Promise.all([ids.getOrCreate(), ids.getOrCreate()]);
  expect(one).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[\da-f]{4}-[\da-f]{12}$/);
  expect(other).toBe(one);
  expect(await new DeviceIdProvider(storage).getOrCreate()).toBe(one);
});
