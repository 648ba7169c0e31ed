import { expect, test, vi } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { PhotoDrafts, photoName } from './photo-drafts.ts';

test('what was gathered outlives the app until it was sent; photos that were taken out are gone', async () => {
  const files = memoryFiles();
  /** Each start of the app numbers its pictures anew. */
  const photo = async (start: string, number: number) => {
    const path = `temporary/${start}/${number}.jpg`;
    await files.write(path, `${start} ${number}`);
    return { path, file: (await files.read(path)) as File, origin: `${start} ${number}` };
  };
  const [door, calls] = [await photo('first', 1), await photo('first', 2)];
  const drafts = new PhotoDrafts(files, 'shen');
  drafts.keep('wait-1', { text: '多次', photos: [door, calls] });
  drafts.keep('wait-1', { text: '多次拨打', photos: [door, calls] });
  await drafts.close();
  await files.remove('temporary');

  const next = new PhotoDrafts(files, 'shen');
  const found = await next.read('wait-1');
  expect(found).toMatchObject({ text: '多次拨打', photos: [{ origin: 'first 1' }, { origin: 'first 2' }] });
  expect(found?.photos.map(({ path }) => photoName(path))).toEqual(
    [door, calls].map(({ path }) => photoName(path)),
  );
  next.keep('wait-1', { text: '', photos: [...(found?.photos.slice(1) ?? []), await photo('second', 2)] });
  const kept = await next.read('wait-1');
  expect(await Promise.all(kept?.photos.map(({ file }) => file.text()) ?? [])).toEqual([
    'first 2',
    'second 2',
  ]);
  expect(await files.list('evidence/shen/wait-1')).toHaveLength(3);

  next.remove('wait-1');
  expect(await next.read('wait-1')).toBeUndefined();

  // A damaged one takes no place.
  await files.write('evidence/shen/wait-1/draft.json', '{"description":"多');
  next.keep('wait-1', { text: '再写一次', photos: [] });
  expect(await next.read('wait-1')).toEqual({ text: '再写一次', photos: [] });
});

test('what nobody has come back to for a month is gone', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const files = memoryFiles();
  const draft = { text: '门牌在楼后', photos: [] };
  const drafts = new PhotoDrafts(files, 'shen');
  drafts.keep('arrival-1', draft);
  await drafts.close();
  for (const [days, found] of [
    [20, draft],
    [11, undefined],
  ] as const) {
    vi.advanceTimersByTime(days * 24 * 60 * 60 * 1000);
    expect(await new PhotoDrafts(files, 'shen').read('arrival-1')).toEqual(found);
  }
  vi.useRealTimers();
});
