import { expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { Container, notifier, override } from '#runtime/providers/index.ts';
import { conversationRepositoryProvider } from '../domain/conversation-repository.ts';
import { ChatDisplay } from './chat-display.ts';

const start = new Date(2026, 4, 6, 12).getTime();

/** `me: …` and `she: …`, a minute apart; what begins with `waits` isn't sent yet. */
const message = (text: string, minute: number): ConversationMessageModel => ({
  id: text.startsWith('waits') ? `local:${text}` : text,
  conversationId: 'c',
  clientMessageId: text,
  sender: { id: text.includes('she') ? 'she' : 'me', displayName: '', avatarUrl: undefined, isWorker: false },
  type: 'TEXT',
  content: text,
  payload: undefined,
  sequence: text.startsWith('waits') ? 0 : minute + 1,
  editedAt: undefined,
  deletedAt: undefined,
  createdAt: new Date(start + minute * 60_000),
  deliveryState: text.startsWith('waits') ? 'queued' : 'sent',
});

function openChat() {
  let emit: (snapshot: { messages: readonly ConversationMessageModel[]; total: number }) => void;
  const reading = { isNearNewest: true };
  const askedPages: number[] = [];
  const store = vi.fn(async () => {});
  const container = new Container([
    override(conversationRepositoryProvider, {
      fetchNew: async () => {},
      send: store,
      messages: async (_: string, page: number) => void askedPages.push(page),
      watchMessageSnapshots: () => (listener: typeof emit) => {
        emit = listener;
        return () => {};
      },
    } as never),
  ]);
  const provider = notifier('display', () => new ChatDisplay('c', 'me', () => reading.isNearNewest));
  container.listen(provider, () => {});
  return {
    reading,
    display: container.notifier(provider),
    receive: (...texts: readonly string[]) => emit({ messages: texts.map(message), total: texts.length }),
    /** Only so many of them, as the store does with a long chat. */
    receiveNewest: (count: number, all: readonly string[]) =>
      emit({ messages: all.map(message).slice(-count), total: all.length }),
    askedPages,
    store,
    shown: () =>
      container
        .read(provider)
        .entries.flatMap((entry) => (entry.kind === 'message' ? [entry.message.content] : [])),
    state: () => container.read(provider),
  };
}

test('what arrives while somebody reads older messages waits until they come back', () => {
  const { reading, display, receive, shown, state } = openChat();
  receive('she 1', 'me 2', 'waits 3');
  reading.isNearNewest = false;
  receive('she 1', 'me 2', 'she 4', 'waits 3');
  receive('she 0', 'she 1', 'me 2', 'she 4', 'she 5', 'waits 3');
  expect(shown()).toEqual(['she 0', 'she 1', 'me 2', 'waits 3']);
  expect(state()).toMatchObject({ heldCount: 2, waysToNewest: 0 });
  display.reveal();
  expect(shown()).toEqual(['she 0', 'she 1', 'me 2', 'she 4', 'she 5', 'waits 3']);
  expect(state()).toMatchObject({ heldCount: 0, waysToNewest: 1 });

  receive('she 6', 'she 7', 'waits 3');
  expect(shown(), 'nothing of it is left on this phone').toEqual(['she 6', 'she 7', 'waits 3']);
  expect(state().waysToNewest).toBe(2);
});

test('whoever reads older messages keeps them, however many come at once', () => {
  const { reading, receiveNewest, askedPages, shown, state } = openChat();
  const texts = (count: number) => Array.from({ length: count }, (_, index) => `she ${index}`);
  const before = texts(100);
  receiveNewest(50, before);
  const place = shown();
  reading.isNearNewest = false;
  for (const count of [50, 100]) {
    receiveNewest(count, texts(180));
    expect(shown()).toEqual(place);
  }
  expect(askedPages).toEqual([2, 4]);
  receiveNewest(180, texts(180));
  expect(shown()).toEqual(before);
  expect(state()).toMatchObject({ heldCount: 80, waysToNewest: 0 });

  reading.isNearNewest = true;
  receiveNewest(50, texts(300));
  expect(shown(), 'a long log that comes late').toHaveLength(50);
});

test('who sends something goes to it, and sees what was held back', () => {
  const { reading, display, receive, shown, state } = openChat();
  receive('she 1');
  reading.isNearNewest = false;
  receive('she 1', 'she 2');
  display.expectOwnMessage();
  receive('she 1', 'she 2', 'waits 3');
  expect(shown()).toEqual(['she 1', 'she 2', 'waits 3']);
  expect(state().waysToNewest).toBe(1);
  // From another device of the same person: nobody asked to go there.
  receive('she 1', 'she 2', 'waits 3', 'me 4');
  expect(state()).toMatchObject({ heldCount: 1, waysToNewest: 1 });
});

test('a text shows before the store has it, once, and goes if the store fails', async () => {
  const { reading, display, receive, store, shown, state } = openChat();
  receive('she 1');
  reading.isNearNewest = false;
  display.expectOwnMessage();
  let finish = () => {};
  store.mockReturnValueOnce(new Promise((stored) => (finish = stored)));
  const writing = display.sendText('waits 2', 'waits 2');
  expect(shown()).toEqual(['she 1', 'waits 2']);
  expect(state().waysToNewest).toBe(1);
  receive('she 1', 'waits 2');
  finish();
  await writing;
  expect(shown()).toEqual(['she 1', 'waits 2']);
  expect(state().waysToNewest).toBe(1);

  store.mockRejectedValueOnce(new Error('full'));
  await expect(display.sendText('waits 3', 'waits 3')).rejects.toThrow('full');
  expect(shown()).toEqual(['she 1', 'waits 2']);
});

test('what was written today was written yesterday once midnight has passed', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 6, 23, 59) });
  try {
    const { receive, state } = openChat();
    const day = () => state().entries.flatMap((entry) => (entry.kind === 'day' ? [entry.label] : []));
    receive('me 1');
    expect(day()).toEqual(['今天']);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(day()).toEqual(['昨天']);
  } finally {
    vi.useRealTimers();
  }
});

test('on a phone whose clock is wrong, what was just written gets no day of its own', () => {
  const { display, receive, state } = openChat();
  receive('she 1');
  ServerClock.instance.synchronize(new Date(start + 120_000), 0);
  void display.sendText('me 2', 'me 2');
  ServerClock.instance.synchronize(new Date(), 0);
  expect(state().entries.map(({ kind }) => kind)).toEqual(['day', 'message', 'message']);
});
