/*
 * Takes one draft through its life on in-memory files: kept, read by a second instance, shortened
 * and removed.
 */
import { expect, test } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { EvidenceDrafts } from './evidence-drafts.ts';

test('what was gathered outlives the app until it was sent; photos that were taken out are gone', async () => {
  const files = memoryFiles();
  const photo = async (name: string) => {
    await files.write(`temporary/${name}`, name);
    return { path: `temporary/${name}`, file: (await files.read(`temporary/${name}`)) as File, origin: name };
  };
  const [door, calls] = [await photo('door.jpg'), await photo('calls.jpg')];
  const drafts = new EvidenceDrafts(files, 'shen');
  drafts.keep('wait-1', { description: '多次', photos: [door, calls] });
  // Follows in the same turn, so the queued first write may find itself replaced; the longer
  // description must win.
  drafts.keep('wait-1', { description: '多次拨打', photos: [door, calls] });
  await drafts.close();
  // The originals go, so the photos read below must come from the draft's own copies.
  await files.clearTemporary();
  await files.remove('temporary');

  const next = new EvidenceDrafts(files, 'shen');
  const found = await next.read('wait-1');
  expect(found).toMatchObject({
    description: '多次拨打',
    photos: [{ origin: 'door.jpg' }, { origin: 'calls.jpg' }],
  });
  expect(await found?.photos[1]?.file.text()).toBe('calls.jpg');
  // Leaves out door.jpg, whose copy must then vanish from the folder.
  next.keep('wait-1', { description: '', photos: found?.photos.slice(1) ?? [] });
  await next.close();
  expect((await files.list('evidence/shen/wait-1')).map(({ name }) => name).sort()).toEqual([
    'calls.jpg',
    'draft.json',
  ]);

  // Not awaited: the read queues behind the removal.
  next.remove('wait-1');
  expect(await next.read('wait-1')).toBeUndefined();
});
