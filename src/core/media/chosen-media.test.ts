import { expect, test, vi } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { ChosenFiles } from './chosen-media.ts';

test('a photo that the album never hands over keeps nobody behind it from being sent', async () => {
  vi.useFakeTimers();
  const files = memoryFiles();
  vi.spyOn(files, 'write').mockReturnValueOnce(new Promise(() => {}));
  const chosen = new ChosenFiles(files, () => true);
  const [stuck, next] = ['1.jpg', '2.jpg'].map((name) => new File([name], name));
  chosen.keep('outbox/1.jpg', { type: 'IMAGE', file: stuck as File });
  chosen.keep('outbox/2.jpg', { type: 'IMAGE', file: next as File });
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(await (await chosen.read('outbox/2.jpg'))?.file.text()).toBe('2.jpg');
  expect((await chosen.read('outbox/1.jpg'))?.file).toBe(stuck);
});
