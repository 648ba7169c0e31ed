import { expect, test, vi } from 'vitest';
import type { ApiClient, ApiRequest } from './client/api-client.ts';
import { ApiResponse } from './client/api-response.ts';
import { largeVideoBytes } from './large-video.ts';
import { SupportChatApi } from './support-chat-api.ts';
import type { SupportAttachment } from './support-chat-models.ts';

/** The path of each file is its size. */
vi.mock('#platform/files/index.ts', () => ({
  files: { read: async (path: string) => new File([new Uint8Array(Number(path))], path) },
}));

const maxAudioBytes = 5 * 1024 * 1024;

test.each<[Omit<SupportAttachment, 'path'>, number, string]>([
  [{ mediaType: 'AUDIO' }, maxAudioBytes, 'sent within 90 s'],
  [{ mediaType: 'AUDIO' }, maxAudioBytes + 1, '语音不能超过 5 MB'],
  [{ mediaType: 'VIDEO' }, largeVideoBytes - 1, 'sent within 900 s'],
  [{ mediaType: 'VIDEO', durationSeconds: 7 }, largeVideoBytes, '视频缺少时长或封面'],
])('%j of %i bytes: %s', async (attachment, size, outcome) => {
  const client = {
    send: async ({ timeoutMs = 0 }: ApiRequest) => {
      const data = { outcome: `sent within ${timeoutMs / 1000} s` };
      return new ApiResponse(200, new TextEncoder().encode(JSON.stringify({ success: true, data })), {});
    },
  } as unknown as ApiClient;
  const sending = new SupportChatApi(client, 'https://api.test').sendMedia('token', 'chat', 'message', {
    ...attachment,
    path: String(size),
  });
  expect(
    await sending.then(
      (message) => message.outcome,
      (error: Error) => error.message,
    ),
  ).toBe(outcome);
});
