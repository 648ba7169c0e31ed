/*
 * Follows drafts through saving, a restart, a changed request, another account and removal, with
 * files in memory. A second store on the same files stands for a later start, so what it reads
 * must come from the names and sizes of the files alone.
 */
import { expect, test } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { CommitmentVideoDraftStore, commitmentDraftsFolder } from './commitment-video-draft-store.ts';

/**
 * Upper-case digits are accepted, so this id is to appear unchanged in the name of the file.
 */
const attemptId = '3F0C8A52-7C1D-4B6E-9A3F-0123456789ab';
const record = async (files: ReturnType<typeof memoryFiles>, content: string, extension = 'mp4') => {
  const path = files.temporary(extension);
  await files.write(path, content);
  return { path, durationSeconds: 21, attemptId };
};

test('the last video stays until it is accepted, and says for which statement it was recorded', async () => {
  const files = memoryFiles();
  const folder = await commitmentDraftsFolder('https://api.test', 'a1');
  const store = new CommitmentVideoDraftStore(files, 'https://api.test', 'a1');
  expect(await store.read('承诺')).toBeUndefined();

  await store.save(await record(files, 'first'), '承诺');
  const saved = await store.save(await record(files, 'second', 'webm'), '承诺');
  expect((await files.list(folder)).map(({ name }) => name)).toEqual([
    expect.stringMatching(new RegExp(`^000000000002_21_${attemptId}_[a-f0-9]{64}\\.webm$`)),
  ]);

  // A later start.
  const later = new CommitmentVideoDraftStore(files, 'https://api.test', 'a1');
  // The size is that of the content 'second', 6 bytes.
  const recording = { path: saved.path, durationSeconds: 21, attemptId, fileSizeBytes: 6 };
  expect(await later.read('承诺')).toEqual({ recording, isCurrent: true });
  // One more full stop changes the digest of the request, so the draft is found but no longer
  // current.
  expect(await later.read('承诺。')).toEqual({ recording, isCurrent: false });
  const other = new CommitmentVideoDraftStore(files, 'https://api.test', 'a2');
  expect(await other.read('承诺')).toBeUndefined();

  // The size is checked before anything is moved or removed, so the earlier draft survives the
  // failed save.
  await expect(later.save(await record(files, ''), '承诺')).rejects.toThrow('视频文件为空');
  await later.remove(`${folder}/else.mp4`);
  expect(await later.read('承诺')).toBeDefined();
  await later.remove(saved.path);
  expect(await later.read('承诺')).toBeUndefined();
});
