import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HomeBannerModel } from '#api/home-banners-models.ts';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import { PublicListCache } from './public-list-cache.ts';

const hour = 3_600_000;
const banner = (title: string) =>
  HomeBannerModel.fromJson({ id: '1', title, imageUrl: '/1.webp', actionType: 'NONE' });

const log = vi.spyOn(console, 'info');
let files: Files;
/** What the next start of the app has. */
const cache = (apiBaseUrl = 'https://api.test/api/v1') =>
  new PublicListCache({ files, apiBaseUrl, key: 'home-banners', item: HomeBannerModel });
const storedFile = async () => (await files.list('public-home'))[0]?.path ?? '';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  log.mockReset().mockReturnValue(undefined);
  files = memoryFiles();
});
afterEach(() => void vi.useRealTimers());

test('the next start has the list for a day, unless the clock was set back', async () => {
  const saving = cache();
  await Promise.all([saving.save([banner('旧')]), saving.save([banner('新')])]);
  const next = cache();
  await next.load();
  expect(next.value).toEqual([banner('新')]);
  vi.setSystemTime(Date.now() + 24 * hour);
  expect(next.value).toBeDefined();
  vi.setSystemTime(Date.now() + 1);
  expect(next.value).toBeUndefined();
  vi.setSystemTime(Date.now() - 25 * hour);
  expect(next.value).toBeUndefined();

  const otherBackend = cache('https://other.test/api/v1');
  await otherBackend.load();
  expect(otherBackend.value).toBeUndefined();
});

test('a list that is saved during the load is kept', async () => {
  await cache().save([banner('旧')]);
  const next = cache();
  const loading = next.load();
  void next.save([banner('新')]);
  await loading;
  expect(next.value).toEqual([banner('新')]);
});

test('another version is passed over, a broken file noted; neither fails', async () => {
  await cache().save([banner('旧')]);
  const path = await storedFile();
  await files.write(path, '{"version":2}');
  await cache().load();
  expect(log).not.toHaveBeenCalled();
  await files.write(path, '{"version":1,');
  await cache().load();
  expect(log).toHaveBeenCalledWith('PublicListCache read failed:', 'DataFormatException');
});
