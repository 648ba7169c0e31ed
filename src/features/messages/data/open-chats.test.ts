/*
 * Drives OpenChats against an in-memory store whose messages are just numbered ids. Raising the
 * shared total and running the registered queries again plays the part of new messages. Each
 * follower keeps its latest snapshot and reports it as a range of first and last id, so the tests
 * can check what the window shows, how it grows and when it closes.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import type { ConversationMessageSnapshot } from '../domain/conversation-repository.ts';
import type { MessageStore } from './message-store.ts';
import { OpenChats } from './open-chats.ts';

const onShown = vi.fn();
const onClosed = vi.fn();
let total: number;
const queries = new Set<() => void>();
let chats: OpenChats;

/** A store that has so many messages, named by their number. */
const messages: Pick<MessageStore, 'watchMessageSnapshots'> = {
  watchMessageSnapshots: (_, limit) => (emit) => {
    // With a total of 230 and a limit of 80, this yields ids 151 to 230, the oldest first.
    const run = () =>
      emit({
        messages: Array.from({ length: Math.min(limit, total) }, (_, index) => ({
          id: `${total - Math.min(limit, total) + index + 1}`,
        })) as unknown as ConversationMessageModel[],
        total,
      });
    queries.add(run);
    run();
    return () => queries.delete(run);
  },
};
const arrive = (count: number) => {
  total += count;
  // A run can make its follower open a wider query, which adds itself to the set. The copy keeps
  // this pass to those registered before.
  for (const run of [...queries]) run();
};
const follow = () => {
  let last: ConversationMessageSnapshot | undefined;
  const stop = chats.follow('c')((snapshot) => {
    last = snapshot;
  }, expect.unreachable as never);
  return { stop, shown: () => `${last?.messages[0]?.id}–${last?.messages.at(-1)?.id}` };
};

beforeEach(() => {
  total = 230;
  queries.clear();
  onClosed.mockClear();
  chats = new OpenChats(messages as MessageStore, { onShown, onClosed });
});

test('what arrives pushes nothing out that is shown, and a log that is caught up doesn’t fill the chat', () => {
  const { shown, stop } = follow();
  expect(shown()).toBe('181–230');
  for (let index = 0; index < 40; index += 1) arrive(1);
  expect(shown()).toBe('181–270');
  // A hundred at once exceed the spare 30, so the window stays at 90 and slides.
  arrive(100);
  expect(shown()).toBe('281–370');
  stop();
  expect(follow().shown()).toBe('321–370');
});

test('older pages show in every window of the conversation, which is open until the last one closes', () => {
  const [one, other] = [follow(), follow()];
  chats.grow('c', 3);
  expect([one.shown(), other.shown(), chats.pagesOf('c')]).toEqual(['81–230', '81–230', 3]);
  one.stop();
  arrive(1);
  expect([other.shown(), chats.has('c')]).toEqual(['81–231', true]);
  other.stop();
  expect([onClosed.mock.calls, chats.pagesOf('c'), queries.size]).toEqual([[['c']], 1, 0]);
});
