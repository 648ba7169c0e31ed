/*
 * Runs the diagnostics against files in memory and a mocked `send`, to check the order of events,
 * what a failure leaves behind, which values are left out and how many events are kept.
 * `beforeEach` makes new files for a test, while `open` may be called twice within one: the second
 * instance then finds what the first left, as after a restart of the app.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { JsonObject } from '#api/json/index.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { CommitmentVideoDiagnostics } from './commitment-video-diagnostics.ts';

const hardware = {
  brand: null,
  manufacturer: null,
  model: null,
  modelName: 'Phone 🎉',
  osName: 'Android' as const,
  osVersion: '14',
  androidVersion: '14',
};
/**
 * Status 422 counts as final, so an event refused with it is dropped instead of tried again.
 */
const refusal = new ApiException(422, { code: 'INVALID', message: '无效', requestId: '' });
const report = { attemptId: 'a', code: 'SUBMITTED' } as const;

const send = vi.fn<(event: JsonObject) => Promise<void>>();
let files: ReturnType<typeof memoryFiles>;
const open = () =>
  new CommitmentVideoDiagnostics({
    files,
    apiBaseUrl: 'https://api.test',
    accountId: 'a1',
    send,
    readHardware: async () => hardware,
    readVersion: async () => ({ versionName: '1.0.0', buildNumber: 7 }),
  });
const sentCodes = () => send.mock.calls.map(([{ code }]) => code);

beforeEach(() => {
  files = memoryFiles();
  send.mockReset().mockResolvedValue();
  vi.spyOn(console, 'info').mockImplementation(() => {});
});

test('events go out in their order; a lost one holds back the others until the next start, a refused one doesn’t', async () => {
  const diagnostics = open();
  send.mockRejectedValueOnce(new ApiConnectionException());
  diagnostics.report({ ...report, code: 'CAMERA_INIT_FAILED' });
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(1));
  await diagnostics.flush();
  diagnostics.close();

  send.mockReset().mockRejectedValueOnce(refusal).mockResolvedValue();
  const later = open();
  later.report({ ...report, code: 'RECORDING_TOO_SHORT' });
  later.report(report);
  // Looks at the last two calls only, since an event left by the first instance may go out before
  // them.
  await vi.waitFor(() => expect(sentCodes().slice(-2)).toEqual(['RECORDING_TOO_SHORT', 'SUBMITTED']));
  await later.flush();
  expect(await files.list('commitment-diagnostics')).toEqual([]);
});

test('only what has the expected form is told', async () => {
  // The size is below 0, the status above 599 and the request id of another form, so these three
  // are missing below, while a duration of 0 stays. The model is missing too, as an emoji is
  // neither letter nor digit.
  open().report({
    ...report,
    durationSeconds: 0,
    fileSizeBytes: -1,
    httpStatus: 600,
    requestId: 'local_session',
  });
  await vi.waitFor(() => expect(send).toHaveBeenCalled());
  expect(send.mock.calls[0]?.[0]).toEqual({
    ...report,
    eventId: expect.any(String),
    occurredAt: expect.stringMatching(/Z$/),
    durationSeconds: 0,
    platform: 'ANDROID',
    buildNumber: 7,
    osName: 'Android',
    osVersion: '14',
    appVersion: '1.0.0',
  });
});

test('of too many events the newest stay', async () => {
  send.mockRejectedValue(new ApiConnectionException());
  const diagnostics = open();
  for (let count = 1; count <= 65; count += 1) diagnostics.report({ ...report, fileSizeBytes: count });
  await diagnostics.flush();
  const [file] = await files.list('commitment-diagnostics');
  const events = JSON.parse((await (await files.read(file?.path ?? ''))?.text()) ?? '');
  // Sizes 2 to 65: the 65th event pushed out the one with size 1.
  expect(events.map((event: JsonObject) => event.fileSizeBytes)).toEqual(
    Array.from({ length: 64 }, (_, index) => index + 2),
  );
});
