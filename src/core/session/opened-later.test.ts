import { expect, test, vi } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { openedLater } from './opened-later.ts';

test('whoever signs out waits for no code that is still on its way, and nothing opens any more', async () => {
  const code = pendingAnswer<string>();
  const open = vi.fn((name: string) => ({ read: async () => name, close: () => {} }));
  const store = openedLater(() => code.promise, open);
  const reading = store.read();
  await store.close();
  code.resolve('chats');
  await expect(reading).rejects.toThrow('登录状态已失效');
  expect(open).not.toHaveBeenCalled();
});
