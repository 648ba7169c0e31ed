import { expect, test } from 'vitest';
import { type ChatMediaKey, ChatMediaMemoryCache } from './chat-media-memory-cache.ts';

const megabytes = (count: number) => new Uint8Array(count * 1024 * 1024);
const key = (identity: string, conversationId = 'c', accountId = 'a'): ChatMediaKey => ({
  accountId,
  conversationId,
  identity,
  variant: 'content',
});

test('what nobody looked at for longest goes first, and never more than the budget stays', () => {
  const cache = new ChatMediaMemoryCache();
  cache.write(key('1'), megabytes(40));
  cache.write(key('2'), megabytes(20));
  cache.read(key('1'));
  cache.write(key('3'), megabytes(10));
  const kept = () => ['1', '2', '3', '4'].filter((identity) => cache.read(key(identity))).join();
  expect(kept()).toBe('1,3');
  cache.write(key('4'), megabytes(64));
  expect(kept()).toBe('4');
  // Too large to be kept, but the old picture is outdated all the same.
  cache.write(key('4'), megabytes(65));
  expect(kept()).toBe('');
});

test('a cleared conversation goes, and nothing of others', () => {
  const cache = new ChatMediaMemoryCache();
  const keys = [key('1'), key('1', 'other'), key('1', 'c', 'b')];
  for (const each of keys) cache.write(each, megabytes(1));
  cache.clearConversation('a', 'c');
  expect(keys.map((each) => cache.read(each) !== undefined)).toEqual([false, true, true]);
  cache.clearAccount('a');
  expect(keys.map((each) => cache.read(each) !== undefined)).toEqual([false, false, true]);
});
