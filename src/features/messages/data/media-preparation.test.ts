import { expect, test, vi } from 'vitest';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDefinition } from '#core/chat/conversation-database.ts';
import { openMemoryDatabase } from '#platform/database/index.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { ConversationMediaFileStore } from './conversation-media-file-store.ts';
import { mediaPreparation } from './media-preparation.ts';
import { OutboxStore } from './outbox-store.ts';

test('what is ready is sent while others are still being made ready', async () => {
  const account = new AccountDatabase(openMemoryDatabase(conversationDefinition), 'me');
  const files = memoryFiles();
  const media = new ConversationMediaFileStore(account, files);
  const jobs = new OutboxStore(account);
  await files.write('cover.jpg', 'a cover');
  const describeVideo = vi
    .fn(() => new Promise<never>(() => {}))
    .mockResolvedValueOnce({ durationSeconds: 3, thumbnailPath: 'cover.jpg' } as never);
  const prepare = mediaPreparation({
    media,
    jobs,
    files,
    images: {} as never,
    adoptPicture: vi.fn(),
    describeVideo,
  });
  for (const clientMessageId of ['ready', 'slow']) {
    const file = new File(['a video'], 'a.mp4');
    const localMediaPath = media.takeChosen(clientMessageId, { type: 'VIDEO', file });
    const payload = { isOriginal: true };
    await jobs.add({
      clientMessageId,
      conversationId: 'c',
      type: 'VIDEO',
      content: '',
      payload,
      localMediaPath,
    });
  }
  await prepare('ready', 'VIDEO');
  void prepare('slow', 'VIDEO');
  await vi.waitFor(() => expect(describeVideo).toHaveBeenCalledTimes(2));
  expect(await prepare('ready', 'VIDEO')).toMatchObject({ payload_json: '{"durationSeconds":3}' });
});
