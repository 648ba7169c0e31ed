/*
 * Runs the message providers in a `Container` with a fake repository, so that the test decides
 * when and how the backend answers. The first test steers snapshots and fetch separately, since an
 * empty snapshot means something different before and after the fetch has settled. The second lets
 * the provider retry under fake timers.
 */
import { expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { Container, override } from '#runtime/providers/index.ts';
import {
  type ConversationMessageSnapshot,
  conversationRepositoryProvider,
} from '../domain/conversation-repository.ts';
import { chatMessagesProvider, shareableServiceItemsProvider } from './chat-messages.ts';

test('a chat that this device has no messages of isn’t shown as empty before the backend has said so', async () => {
  const open = (fetchNew: () => Promise<void>) => {
    let emit: (snapshot: ConversationMessageSnapshot) => void = () => {};
    const container = new Container([
      override(conversationRepositoryProvider, {
        fetchNew,
        watchMessageSnapshots: () => (listener: typeof emit) => {
          emit = listener;
          emit({ messages: [], total: 0 });
          return () => {};
        },
      } as never),
    ]);
    // Listening starts the provider and replaces `emit`; the object returned next copies `emit`,
    // so it has to come after this.
    container.listen(chatMessagesProvider('c'), () => {});
    return { shown: () => container.read(chatMessagesProvider('c')), emit };
  };

  let arrive = () => {};
  const slow = open(() => new Promise((resolve) => (arrive = resolve)));
  // Gives pending callbacks a turn, so that an empty snapshot passed on too early would show up
  // here.
  await undefined;
  expect(slow.shown()).toMatchObject({ hasValue: false, loading: true });
  arrive();
  await expect.poll(slow.shown).toMatchObject({ value: { total: 0 } });

  const refused = open(() => Promise.reject(new Error('no network')));
  await expect.poll(refused.shown).toMatchObject({ hasValue: false, hasError: true });
  // A snapshot with a message ends the error, and from then on an empty one is shown without
  // waiting for the fetch.
  refused.emit({ messages: [], total: 1 });
  expect(refused.shown()).toMatchObject({ value: { total: 1 }, hasError: false });
  // The person has removed it.
  refused.emit({ messages: [], total: 0 });
  await undefined;
  expect(refused.shown()).toMatchObject({ value: { total: 0 }, hasError: false });
});

test('whoever may recommend no services is asked about them once, and after an outage again', async () => {
  vi.useFakeTimers();
  const refusal = new ApiException(403, { code: 'WORKER_ONLY', message: '', requestId: '' });
  const shareableServiceItems = vi.fn().mockRejectedValueOnce(new ApiConnectionException());
  shareableServiceItems.mockRejectedValue(refusal);
  const container = new Container([
    override(conversationRepositoryProvider, { shareableServiceItems } as never),
  ]);
  container.listen(shareableServiceItemsProvider('c'), () => {});
  await vi.advanceTimersByTimeAsync(20_000);
  // The outage is the first call and the refusal the second; the refusal becomes an empty list, so
  // nothing more is asked within the twenty seconds.
  expect(shareableServiceItems).toHaveBeenCalledTimes(2);
  expect(container.read(shareableServiceItemsProvider('c')).value).toEqual([]);
  container.dispose();
  vi.useRealTimers();
});
