import { createHash } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ApiClient, type ApiRequest } from '../client/api-client.ts';
import { ApiResponse } from '../client/api-response.ts';
import { OperationTimeoutException } from '../client/errors.ts';
import { ResumableVideoUpload, type VideoUploadOptions } from './resumable-video-upload.ts';

// There are no workers here: their work is done on the spot.
vi.mock('./read-video.ts', async () => {
  const { hashFile, hashParts } = await import('./video-parts.ts');
  return { hashVideo: hashFile, readVideoUploadParts: hashParts, requireReadable: async () => {} };
});

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

/** Three parts of 4, 4 and 2 bytes. */
const video = new File(['aaaabbbbcc'], 'visit.webm', { type: 'video/webm' });
const whole = sha256('aaaabbbbcc');
const upload = { uploadId: 'u 1', status: 'UPLOADING', partSizeBytes: 4, partCount: 3, uploadedParts: [] };
const held = (partNumber: number, text: string) => ({
  partNumber,
  fileSizeBytes: text.length,
  fileSha256: sha256(text),
});

type Answer = object | Error | (() => Answer);
/** Each request by method and path, with what it carried. */
let requests: [string, unknown][];
let answers: Record<string, Answer>;

const refusal = (status: number, code: string) => answer(status, { code, message: '不行' });
const gatewayPage = new ApiResponse(503, new TextEncoder().encode('<html>'), { 'x-request-id': 'r1' });
const answer = (status: number, body: object) =>
  new ApiResponse(status, new TextEncoder().encode(JSON.stringify(body)), {});

async function respond({ method, uri, body }: ApiRequest): Promise<ApiResponse> {
  const path = uri.replace('https://api.test/uploads', '');
  const carried = body instanceof Blob ? await textsOf(body) : body && JSON.parse(body);
  requests.push([`${method} ${path}`, carried]);
  let given = answers[`${method} ${path}`] ?? {};
  while (typeof given === 'function') given = given();
  if (given instanceof Error) throw given;
  return given instanceof ApiResponse ? given : answer(200, { success: true, data: given });
}

async function textsOf(form: Blob) {
  const entries = [...(await new Response(form).formData())];
  return Object.fromEntries(
    await Promise.all(
      entries.map(async ([name, value]) => [name, value instanceof Blob ? await value.text() : value]),
    ),
  );
}

beforeEach(() => {
  // Waiting takes no time, but counts.
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  requests = [];
  answers = {
    'POST /deferred': refusal(404, 'NOT_FOUND'),
    'POST ': upload,
    'POST /u%201/complete': { id: 'message' },
  };
});
afterEach(() => vi.useRealTimers());

function send(options?: VideoUploadOptions, file = video) {
  const client = new ApiClient();
  vi.spyOn(client, 'send').mockImplementation(respond);
  return new ResumableVideoUpload(client, 'https://api.test/uploads', 'token').send(30, file, options);
}

test('a new video is hashed, sent in parts and completed', async () => {
  const received: unknown[] = [];
  const message = await send({
    consentAccepted: true,
    onStarted: (id) => received.push(id),
    onProgress: (...progress) => received.push(progress),
    onCompleting: () => received.push('completing'),
  });
  expect(message).toEqual({ id: 'message' });
  expect(received).toEqual(['u 1', [0, 10], [4, 10], [8, 10], [10, 10], 'completing']);
  expect(requests).toEqual([
    [
      'POST ',
      {
        mediaType: 'VIDEO',
        mimeType: 'video/webm',
        fileSizeBytes: 10,
        durationSeconds: 30,
        clientMessageId: whole,
        fileSha256: whole,
      },
    ],
    ['POST /u%201/parts/1', { fileSha256: sha256('aaaa'), file: 'aaaa' }],
    ['POST /u%201/parts/2', { fileSha256: sha256('bbbb'), file: 'bbbb' }],
    ['POST /u%201/parts/3', { fileSha256: sha256('cc'), file: 'cc' }],
    ['POST /u%201/complete', { consentAccepted: 'true' }],
  ]);
});

describe('an upload that was begun earlier', () => {
  test('goes on with the missing parts, after a look at the others', async () => {
    answers['POST /deferred'] = { uploadId: 'u 1', status: 'UPLOADING' };
    answers['GET /u%201'] = { ...upload, uploadedParts: [held(2, 'bbbb')] };
    const progress: number[] = [];
    await send({ clientMessageId: 'm1', onProgress: (sentBytes) => progress.push(sentBytes) });
    expect(progress).toEqual([4, 8, 10]);
    expect(requests.map(([request]) => request)).toEqual([
      'POST /deferred',
      'GET /u%201',
      'POST /u%201/parts/1',
      'POST /u%201/parts/3',
      'POST /u%201/complete',
    ]);
    expect(requests.at(-1)?.[1]).toEqual({ fileSha256: whole });
  });

  test('ends when the video has changed since', async () => {
    answers['POST /deferred'] = { ...upload, uploadedParts: [held(1, 'AAAA')] };
    await expect(send({ clientMessageId: 'm1' })).rejects.toMatchObject({
      statusCode: 409,
      error: { code: 'VIDEO_UPLOAD_SOURCE_CHANGED' },
    });
    expect(requests).toHaveLength(1);
  });

  test('answers the message when it had arrived', async () => {
    answers['POST /deferred'] = { ...upload, message: { id: 'message' } };
    expect(await send({ clientMessageId: 'm1' })).toEqual({ id: 'message' });
    expect(requests).toHaveLength(1);
  });
});

test.each([
  [{ uploadId: '' }, '服务端未返回上传编号'],
  [{ partCount: 2 }, '服务端分片信息异常，请重试'],
  [{ partSizeBytes: 0 }, '服务端分片信息异常，请重试'],
  [{ uploadedParts: [held(4, 'dd')] }, '服务端返回了无效的分片编号'],
  [{ uploadedParts: [held(3, 'cccc')] }, '服务端返回的分片大小异常，请重试'],
  [{ status: 7 }, '服务响应异常，请稍后重试'],
])('an answer with %j can’t be used', async (part, message) => {
  answers['POST '] = { ...upload, ...part };
  await expect(send()).rejects.toThrow(message);
});

describe('a part that fails', () => {
  const timeout = new OperationTimeoutException(1);
  test.each<[string, Answer[], number, object | undefined]>([
    ['is sent again after a gateway’s page and a lost answer', [gatewayPage, timeout, {}], 3000, undefined],
    [
      'three times ends the upload',
      [timeout, timeout, gatewayPage],
      3000,
      { error: { code: 'VIDEO_UPLOAD_TEMPORARILY_UNAVAILABLE', requestId: 'r1' } },
    ],
    [
      'three times without an answer says so',
      [timeout, timeout, timeout],
      3000,
      { message: '视频上传超时，请重试以继续上传' },
    ],
    [
      'with an answer that can’t be read isn’t sent again',
      [new ApiResponse(200, new TextEncoder().encode('<html>'), {})],
      0,
      { message: '服务响应异常，请稍后重试' },
    ],
    ['for good isn’t sent again', [refusal(400, 'PART_DAMAGED')], 0, { error: { code: 'PART_DAMAGED' } }],
  ])('%s', async (_, tries, waitedMs, failure) => {
    const left = [...tries];
    answers['POST /u%201/parts/1'] = () => left.shift() ?? new Error('One try too many');
    const started = Date.now();
    if (failure) await expect(send()).rejects.toMatchObject(failure);
    else await send();
    expect(left).toEqual([]);
    expect(Date.now() - started).toBe(waitedMs);
  });
});

test.each([
  ['\0\0\0 ftypqt  ', '', 'video/quicktime'],
  ['\0\0\0 ftypisom', 'video/webm', 'video/mp4'],
  ['\x1aEß£\x9fB\x86\x81\x01B÷\x81', '', 'video/webm'],
  ['short', '', 'video/mp4'],
])('a video that begins with %j and is named as %j counts as %s', async (start, type, mimeType) => {
  answers['POST '] = { message: {} };
  await send({}, new File([Buffer.from(start, 'latin1')], 'video', { type }));
  expect(requests[0]?.[1]).toMatchObject({ mimeType });
});
