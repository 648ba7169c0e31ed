import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PickedMedia } from '#core/media/album.ts';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import { memorySecureStorage, type SecureStorage } from '#platform/secure-storage/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { Drafts } from './drafts.ts';

let storage: SecureStorage;
let files: Files;
const start = () => new Drafts('shen', storage, files);
beforeEach(() => {
  storage = memorySecureStorage();
  files = memoryFiles();
});
afterEach(() => void vi.useRealTimers());

const blank = { text: '', photos: [] as readonly PickedMedia[] };
const door = { kind: 'arrival', about: 'order-1' } as const;
const wait = { kind: 'evidence', about: 'wait-1' } as const;
const picked = async (name: string): Promise<PickedMedia> => {
  const path = `temporary/${name}.jpg`;
  await files.write(path, name);
  return { path, file: (await files.read(path)) as File, origin: name };
};

test('what was begun outlives the app until it has arrived, each thing by itself, with its photos', async () => {
  const drafts = start();
  const [first, second] = [await drafts.open(door, blank), await drafts.open(wait, blank)];
  const photos = [await drafts.adopt(await picked('door')), await drafts.adopt(await picked('lift'))];
  await drafts.keep({ ...first, version: 1, content: { text: '门牌在楼后', photos } });
  await drafts.keep({ ...second, version: 1, content: { text: '多次拨打', photos: [] } });
  await files.remove('temporary');

  const next = start();
  const found = await next.open(door, blank);
  expect(found).toMatchObject({ id: first.id, version: 1, content: { text: '门牌在楼后' } });
  expect(found.content.photos.map(({ path }) => path)).toEqual(photos.map(({ path }) => path));
  expect(await found.content.photos[1]?.file.text()).toBe('lift');
  await next.keep({ ...found, version: 2, content: { ...found.content, photos: photos.slice(1) } });
  expect(await files.list('drafts/shen')).toHaveLength(1);

  next.arrive(first.id);
  await expect.poll(() => files.list('drafts/shen')).toHaveLength(0);
  expect((await start().open(door, blank)).content).toEqual(blank);
  expect((await start().open(wait, blank)).content.text).toBe('多次拨打');
});

test('no photo is left behind that was still being copied at the sign-out', async () => {
  const drafts = start();
  const [first, second] = [await picked('door'), await picked('lift')];
  const adopting = drafts.adopt(first);
  await drafts.close();
  await files.remove('drafts/shen');
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  await Promise.all([adopting, drafts.adopt(second)]);
  warn.mockRestore();
  expect(await files.list('drafts/shen')).toEqual([]);
});

test('what was given up stays so, though a photo is still being added', async () => {
  const drafts = start();
  const draft = await drafts.open(door, blank);
  await drafts.keep({ ...draft, version: 1, content: { text: '在门口', photos: [] } });
  const photo = drafts.adopt(await picked('door'));
  drafts.giveUp(draft.id);
  await drafts.keep({ ...draft, version: 2, content: { text: '在门口', photos: [await photo] } });
  expect((await drafts.open(door, blank)).content).toEqual(blank);
});

test('what has arrived leaves its form, unless somebody has gone on with it', async () => {
  const drafts = start();
  const closed = vi.fn();
  drafts.listenToArrivals(closed);
  const [{ id }, other] = [await drafts.open(door, blank), await drafts.open(wait, blank)];
  const content = { ...blank, text: '无人接听' };
  await drafts.keep({ ...door, id, version: 1, content });
  await drafts.keep({ ...other, version: 3, content });

  await drafts.found({ id, version: 1 });
  await drafts.found({ id: other.id, version: 2 });
  expect(closed.mock.calls).toEqual([[id]]);
  expect(await drafts.find(door)).toBeUndefined();
  // The open form is still the one that has sent the first version; the next one begins with what is left to say.
  await drafts.keep({ ...other, version: 4, content });
  const next = await start().open(wait, blank);
  expect(next.content).toEqual(content);
  expect(next.id).not.toBe(other.id);
  expect((await start().open(wait, blank)).id).toBe(next.id);
});

test('a form that was emptied again holds nothing that anybody could miss', async () => {
  const drafts = start();
  await drafts.keep({ ...door, id: 'a', version: 1, content: { text: '门牌在楼后', photos: [] } });
  await drafts.keep({ ...wait, id: 'b', version: 2, content: blank });
  expect(await start().begun()).toEqual(['arrival']);
});

test('what can’t be read at the moment is not overwritten', async () => {
  await start().keep({ ...wait, id: 'a', version: 1, content: { text: '多次拨打' } });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const read = vi.spyOn(storage, 'read').mockRejectedValue(new Error('no answer'));
  const drafts = start();
  const draft = await drafts.open(door, blank);
  await drafts.keep({ ...draft, version: 1, content: { text: '在门口' } });
  expect(warn).toHaveBeenCalledTimes(2);
  read.mockRestore();
  warn.mockRestore();
  await drafts.keep({ ...draft, version: 2, content: { text: '在门口等' } });
  expect((await start().open(wait, blank)).content.text).toBe('多次拨打');
  expect((await start().open(door, blank)).content.text).toBe('在门口等');
});

test('whoever writes on a full phone is told once, and again in the next form', async () => {
  const drafts = start();
  const isTold = async (write: Promise<unknown>) => {
    CorvaneToast.dismiss();
    await write;
    return shownToast.get()?.message === '存储空间不足，请清理手机空间后重试';
  };
  const draft = await drafts.open(door, blank);
  const photo = await picked('door');
  const full = new DOMException('', 'QuotaExceededError');
  const refusing = [
    vi.spyOn(console, 'warn').mockReturnValue(),
    vi.spyOn(storage, 'write').mockRejectedValue(full),
    vi.spyOn(files, 'write').mockRejectedValue(full),
  ];
  expect(await isTold(drafts.keep({ ...draft, version: 1 }))).toBe(true);
  expect(await isTold(drafts.keep({ ...draft, version: 2 }))).toBe(false);
  await drafts.open(wait, blank);
  expect(await isTold(drafts.adopt(photo))).toBe(true);
  for (const refusal of refusing) refusal.mockRestore();
  expect(await isTold(drafts.keep({ ...draft, version: 3 }))).toBe(false);
  expect((await start().open(door, blank)).version).toBe(3);
});

test('what nobody has come back to for a month is gone', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await start().keep({ ...wait, id: 'a', version: 1, content: { text: '多次拨打' } });
  for (const [days, text] of [
    [20, '多次拨打'],
    [11, ''],
  ] as const) {
    vi.advanceTimersByTime(days * 24 * 60 * 60 * 1000);
    expect((await start().open(wait, blank)).content.text).toBe(text);
  }
});

test('a form is found by what it was known by before, and then by its new name alone', async () => {
  const blankReport = { content: '' };
  await start().keep({
    kind: 'report',
    about: '举报对象：小林',
    id: 'a',
    version: 1,
    content: { content: '没有人开门' },
  });
  const drafts = start();
  const report = await drafts.open({ kind: 'report', about: 'lin' }, blankReport, '举报对象：小林');
  expect(report.content.content).toBe('没有人开门');
  await drafts.keep({ ...report, version: 2 });
  const namesake = await drafts.open({ kind: 'report', about: 'another lin' }, blankReport, '举报对象：小林');
  expect(namesake.content.content).toBe('');
});

test('what the first release has kept is in its form, and nowhere else', async () => {
  await storage.write(
    'unsavedForm.refund.shen',
    JSON.stringify({ about: 'order-1', description: '时间不足' }),
  );
  await storage.write('unsavedForm.basicInfo.shen', JSON.stringify({ displayName: '小陆' }));
  await files.write('evidence/shen/refusal-sale-1/draft.json', JSON.stringify({ description: '时长足够' }));
  const former = 'evidence/shen/wait-1';
  await files.write(`${former}/temporary-1.jpg`, 'calls');
  const photos = [{ path: `${former}/temporary-1.jpg`, origin: 'calls' }];
  await files.write(`${former}/draft.json`, JSON.stringify({ description: '多次拨打', photos }));
  await files.write(
    'evidence/shen/arrival-order-1/draft.json',
    JSON.stringify({ description: '', photos: [] }),
  );
  const refund = { kind: 'refund', about: 'order-1' } as const;
  expect((await start().open(refund, { description: '' })).content).toEqual({ description: '时间不足' });
  expect(await storage.read('unsavedForm.refund.shen')).toBeUndefined();
  expect(await files.list('evidence/shen')).toEqual([]);
  const basicInfo = await start().open({ kind: 'basicInfo', about: '' }, {});
  expect(basicInfo.content).toEqual({ displayName: '小陆' });
  expect((await start().open({ kind: 'refusal', about: 'sale-1' }, blank)).content.text).toBe('时长足够');
  const { content } = await start().open(wait, blank);
  expect(content).toMatchObject({ text: '多次拨打', photos: [{ origin: 'calls' }] });
  expect(await content.photos[0]?.file.text()).toBe('calls');
  expect((await start().open(refund, { description: '' })).content).toEqual({ description: '时间不足' });
});

test('what the first release has sent without an answer ends when it turns out to have arrived', async () => {
  const write = (key: string, value: unknown) => storage.write(`${key}.shen`, JSON.stringify(value));
  const request = (command: string, input: object) => ({ command, requestId: command, input });
  await write('unsavedForm.feedback', {
    about: '',
    category: 'BUG',
    content: '地图打开是空白的，昨天开始的',
  });
  await write('unsavedForm.report', { about: '', category: '其他', content: '没有人开门 ' });
  await write('journal', [
    request('createFeedback', { category: 'BUG', content: '地图打开是空白的' }),
    request('createReport', { category: '其他', description: '聊天对象：小林\n没有人开门' }),
    request('setDefaultAddress', {}),
  ]);
  const drafts = start();
  for (const id of ['createFeedback', 'createReport']) await drafts.found({ id, version: 1 });
  const left = async (kind: 'feedback' | 'report') =>
    (await drafts.open({ kind, about: '' }, { content: '' })).content.content;
  expect([await left('feedback'), await left('report')]).toEqual(['地图打开是空白的，昨天开始的', '']);
});
