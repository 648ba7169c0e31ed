import { expect, test } from 'vitest';
import { expectedWalk, walkThroughFiles } from './files-scenario.ts';
import { memoryFiles } from './memory-files.ts';

test('files in memory behave like those on a device', async () => {
  expect(await walkThroughFiles(memoryFiles())).toEqual(expectedWalk);
});
