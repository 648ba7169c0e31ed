import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import { MediaOutbox, type MessageMedia } from './media-outbox.ts';

const folder = 'outbox';
const noRoom = new DOMException('', 'QuotaExceededError');
let files: Files;
/** The messages of a chat, by their client message id. */
let stored: Map<string, MessageMedia>;
const adoptPicture = vi.fn();
const describeVideo = vi.fn();

const open = () =>
  new MediaOutbox({
    folder,
    files,
    messages: {
      mediaOf: async (id) => stored.get(id),
      replaceMedia: async (id, media) => stored.has(id) && !!stored.set(id, media),
      haveFile: async (path) => [...stored.values()].some((media) => media.path === path),
    },
    adoptPicture,
    describeVideo,
  });

/** Somebody chooses files, whose names say what they are. Their messages are stored at once, or a while later. */
function choose(outbox: MediaOutbox, names: readonly string[], storing?: Promise<void>) {
  const types = { jpg: 'IMAGE', mp4: 'VIDEO', ogg: 'AUDIO' } as const;
  const chosen = names.map((name) => ({
    clientMessageId: name,
    type: types[name.slice(-3) as keyof typeof types],
    file: new File([name], name),
  }));
  const store = () => {
    for (const media of chosen) {
      const path = outbox.pathOf(media);
      stored.set(media.clientMessageId, { type: media.type, path, isOriginal: true });
    }
  };
  if (!storing) store();
  outbox.take(chosen, storing?.then(store) ?? Promise.resolve());
}

/** The next file is written when the returned function is called, which waits for that, or is given up then. */
function delayNextWrite() {
  const { write } = files;
  let go = () => {};
  const gate = new Promise<void>((resolve) => (go = resolve));
  const written = vi
    .spyOn(files, 'write')
    .mockImplementationOnce((...parts) => gate.then(() => write(...parts)));
  return async () => {
    go();
    await Promise.allSettled([written.mock.results[0]?.value]);
  };
}

const names = async () => (await files.list(folder)).map(({ name }) => name);
const isReady = (id: string) => vi.waitFor(() => expect(stored.get(id)).not.toHaveProperty('isOriginal'));

beforeEach(() => {
  files = memoryFiles();
  stored = new Map();
  const made = async (extension: string) => {
    const path = files.temporary(extension);
    await files.write(path, 'made of it');
    return path;
  };
  adoptPicture.mockReset().mockImplementation(async () => ({ path: await made('jpg') }));
  describeVideo.mockReset().mockImplementation(async () => ({
    durationSeconds: 3,
    thumbnailPath: await made('jpg'),
  }));
});
afterEach(() => vi.useRealTimers());

test('what was chosen is made ready once, and its files stay until its message is gone', async () => {
  const outbox = open();
  choose(outbox, ['1.jpg', '2.mp4', '3.ogg']);
  const ready = await Promise.all([...stored.keys()].map(outbox.prepare, outbox));
  expect(ready).toEqual([...stored.values()]);
  expect(await outbox.prepare('2.mp4')).toMatchObject({
    durationSeconds: 3,
    thumbnailPath: `${folder}/outgoing_2_mp4.mp4-cover.jpg`,
  });
  expect([adoptPicture.mock.calls.length, describeVideo.mock.calls.length]).toEqual([1, 1]);
  expect(await (await files.read(ready[0]?.path ?? ''))?.text()).toBe('made of it');
  expect(await names()).toHaveLength(4);
  stored.clear();
  outbox.remove(ready.map(({ path }) => path));
  await vi.waitFor(async () => expect(await names()).toEqual([]));
});

test('a copy that is whole before its message is stored stays, unless that fails', async () => {
  const outbox = open();
  let finish = () => {};
  choose(outbox, ['1.ogg'], new Promise((resolve) => (finish = resolve)));
  let fail = () => {};
  choose(outbox, ['2.ogg'], new Promise((_, reject) => (fail = reject)));
  await vi.waitFor(async () => expect(await names()).toHaveLength(2));
  finish();
  await isReady('1.ogg');
  fail();
  await vi.waitFor(async () => expect(await names()).toEqual(['outgoing_1_ogg.ogg']));
});

test('what is ready is sent while others are still being made ready', async () => {
  const outbox = open();
  choose(outbox, ['1.mp4']);
  await isReady('1.mp4');
  describeVideo.mockReturnValue(new Promise(() => {}));
  choose(outbox, ['2.mp4']);
  await vi.waitFor(() => expect(describeVideo).toHaveBeenCalledTimes(2));
  expect(await outbox.prepare('1.mp4')).toMatchObject({ durationSeconds: 3 });
});

test('nobody waits for the copy of what was deleted, and a voice for no video', async () => {
  const outbox = open();
  const finishCopy = delayNextWrite();
  choose(outbox, ['from-a-cloud.mp4', 'next.mp4', 'voice.ogg']);
  await isReady('voice.ogg');
  const { path = '' } = stored.get('from-a-cloud.mp4') ?? {};
  const sending = outbox.prepare('from-a-cloud.mp4');
  stored.delete('from-a-cloud.mp4');
  outbox.remove([path]);
  await expect(sending).rejects.toThrow('消息已删除');
  await isReady('next.mp4');
  await finishCopy();
  await vi.waitFor(async () => expect((await names()).join()).not.toContain('cloud'));
});

test('what is still being copied or made ready at a sign-out doesn’t stay on the phone', async () => {
  const outbox = open();
  const path = files.temporary('jpg');
  await files.write(path, 'smaller');
  let finishWork = () => {};
  adoptPicture.mockReturnValueOnce(new Promise((resolve) => (finishWork = () => resolve({ path }))));
  choose(outbox, ['being made ready.jpg']);
  await vi.waitFor(() => expect(adoptPicture).toHaveBeenCalled());
  const finishCopy = delayNextWrite();
  choose(outbox, ['being copied.mp4']);
  const preparing = [...stored.keys()].map((id) => expect(outbox.prepare(id)).rejects.toThrow());
  stored.clear();
  await files.remove(folder);
  finishWork();
  await finishCopy();
  await Promise.all(preparing);
  await vi.waitFor(async () => expect(await names()).toEqual([]));
});

test('whoever is signed out elsewhere while files are copied, and comes back, finds all of them', async () => {
  const finishCopy = delayNextWrite();
  choose(open(), ['1.mp4', '2.mp4']);
  const next = open();
  const sending = ['1.mp4', '2.mp4'].map(next.prepare, next);
  await finishCopy();
  expect((await Promise.all(sending)).map(({ isOriginal }) => isOriginal)).toEqual([undefined, undefined]);
});

test('a full phone is told of, and what was chosen can be sent once there is room', async () => {
  const outbox = open();
  vi.spyOn(files, 'write').mockRejectedValueOnce(noRoom);
  choose(outbox, ['1.mp4']);
  await expect(outbox.prepare('1.mp4')).rejects.toThrow('存储空间不足，请清理手机空间后重试');
  expect(await outbox.has(stored.get('1.mp4')?.path ?? '')).toBe(true);
  expect(await outbox.prepare('1.mp4')).toMatchObject({ durationSeconds: 3 });
});

test('a photo that the album doesn’t hand over keeps nobody behind it from being sent, and is sent smaller', async () => {
  vi.useFakeTimers();
  const finishCopy = delayNextWrite();
  choose(open(), ['stuck.jpg', 'next.jpg']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([...stored.values()].map(({ isOriginal }) => isOriginal)).toEqual([undefined, undefined]);
  await finishCopy();
  expect(await (await files.read(stored.get('stuck.jpg')?.path ?? ''))?.text()).toBe('made of it');
});

test('a photo that took too long to be made smaller takes no other’s place when it is tried again', async () => {
  vi.useFakeTimers();
  const outbox = open();
  let finish = (_: { path: string }) => {};
  adoptPicture.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  choose(outbox, ['1.jpg']);
  await vi.advanceTimersByTimeAsync(60_000);
  const { path } = await outbox.prepare('1.jpg');
  await files.write('late.jpg', 'too late');
  finish({ path: 'late.jpg' });
  await vi.advanceTimersByTimeAsync(0);
  expect(await (await files.read(path))?.text()).toBe('made of it');
});

test('a sweep takes only what no message needs', async () => {
  const outbox = open();
  const named = ['waits.mp4', 'waits.mp4-cover.jpg'];
  for (const name of [...named, 'left.mp4', 'left.mp4-cover.jpg'])
    await files.write(`${folder}/${name}`, name);
  // Its cover is there before it tells of that.
  stored.set('waits', { type: 'VIDEO', path: `${folder}/waits.mp4`, isOriginal: true });
  await outbox.sweep();
  expect(await names()).toEqual(named);
});
