import { beforeEach, expect, test, vi } from 'vitest';
import { uploadFileFromPath } from '#core/media/upload-file.ts';
import type { ApiClient, ApiRequest } from './client/api-client.ts';
import { ApiResponse } from './client/api-response.ts';
import {
  ApiConnectionException,
  ApiResponseException,
  maxVideoUploadBytes,
  VideoUploadTooLargeException,
} from './client/errors.ts';
import { largeVideoBytes } from './large-video.ts';
import { ResumableVideoUpload } from './uploads/resumable-video-upload.ts';
import { WorkerProfileApi } from './worker-profile-api.ts';

vi.mock('#core/media/upload-file.ts', () => ({ uploadFileFromPath: vi.fn() }));

let answer: () => unknown;
const send = vi.fn(async (_request: ApiRequest) => {
  const body = JSON.stringify({ success: true, data: answer() });
  return new ApiResponse(200, new TextEncoder().encode(body), {});
});
const api = new WorkerProfileApi({ send } as unknown as ApiClient, 'https://api.test/api/v1/');

beforeEach(() => {
  send.mockClear();
  answer = () => ({ status: 'PENDING_REVIEW' });
});

test.each([
  [largeVideoBytes - 1, 'whole'],
  [largeVideoBytes, 'in parts'],
  [maxVideoUploadBytes, 'in parts'],
  [maxVideoUploadBytes + 1, 'not at all'],
])('a commitment video of %i bytes is sent %s', async (size, way) => {
  const content = Object.defineProperty(new Blob(), 'size', { value: size });
  vi.mocked(uploadFileFromPath).mockResolvedValue({ field: 'file', content, fileName: 'video.mp4' });
  const sendParts = vi
    .spyOn(ResumableVideoUpload.prototype, 'send')
    .mockResolvedValue({ status: 'PENDING_REVIEW' });

  const upload = api.uploadCommitmentVideo('token', 21, 'videos/video.mp4');
  if (way === 'not at all') await expect(upload).rejects.toThrow(VideoUploadTooLargeException);
  else await expect(upload).resolves.toEqual({ status: 'PENDING_REVIEW' });
  expect([send.mock.calls.length, sendParts.mock.calls.length]).toEqual([
    way === 'whole' ? 1 : 0,
    way === 'in parts' ? 1 : 0,
  ]);
  sendParts.mockRestore();
});

test('a diagnostic report counts only once the backend has recorded it', async () => {
  answer = () => ({ recorded: 'true' });
  await expect(api.reportCommitmentVideoDiagnostic('token', {})).rejects.toThrow(
    new ApiResponseException('诊断记录未确认'),
  );
});

test('a broken connection leaves a line in the log, an unusable answer does not', async () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => undefined);
  answer = () => ({});
  await expect(api.getProfile('token')).rejects.toThrow(ApiResponseException);
  expect(log).not.toHaveBeenCalled();

  answer = () => {
    throw new ApiConnectionException();
  };
  await expect(api.getProfile('token')).rejects.toThrow('网络连接失败，请检查网络后重试');
  expect(log.mock.calls.map((line) => line.join(' '))).toEqual([
    expect.stringContaining('Worker profile request failed: GET https://api.test/api/v1/worker/profile: '),
  ]);
  log.mockRestore();
});
