import { expect, test, vi } from 'vitest';
import { ChatVideoUploadProgress } from './chat-video-upload-progress.ts';

const key = ['conversation', 'message'] as const;

test('a video is preparing, then counts up, then is forgotten', async () => {
  const progress = new ChatVideoUploadProgress();
  const received = vi.fn();
  progress.listen(received);
  const result = await progress.track(key, async (report) => {
    expect(progress.isPreparing(key)).toBe(true);
    report(1, 0);
    expect(progress.isPreparing(key)).toBe(true);
    report(2, 3);
    expect(progress.percent(key)).toBe(66);
    report(200, 300);
    return 'sent';
  });
  expect(result).toBe('sent');
  expect([progress.percent(key), progress.isPreparing(key)]).toEqual([undefined, false]);
  expect(received).toHaveBeenCalledTimes(3);
});

test('a second try with the same key is not disturbed by the first', async () => {
  const progress = new ChatVideoUploadProgress();
  let failFirst = () => {};
  let reportFirst = (_sent: number, _total: number) => {};
  const first = progress.track(key, (report) => {
    reportFirst = report;
    return new Promise((_, reject) => {
      failFirst = () => reject(new Error('Lost'));
    });
  });
  await progress.track(key, async (report) => {
    report(1, 2);
    reportFirst(9, 10);
    failFirst();
    await expect(first).rejects.toThrow('Lost');
    expect(progress.percent(key)).toBe(50);
  });
});
