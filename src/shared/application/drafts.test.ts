/*
 * Exercises Drafts against storage and files in memory, through restarts, sign-outs, arrivals,
 * failing writes and take-overs of older layouts. A second start() over the same two stores plays
 * the next launch of the app: it shares no objects with the first and knows only what that one has
 * written. Tests therefore await store(), or poll, before they start anew. Drafts of one start are
 * written together under one key, while photos lie as files of their own in `drafts/shen`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PickedMedia } from '#core/media/album.ts';
import { type Files, memoryFiles } from '#platform/files/index.ts';
import { memorySecureStorage, type SecureStorage } from '#platform/secure-storage/index.ts';
import { CorvaneToast, shownToast } from '#shared/ui/toast/corvane-toast.ts';
import { Drafts } from './drafts.ts';

let storage: SecureStorage;
let files: Files;
/**
 * Reads both variables when it is called, so it gets the pair that beforeEach has made for the
 * running test.
 */
const start = () => new Drafts('shen', storage, files);
beforeEach(() => {
  storage = memorySecureStorage();
  files = memoryFiles();
});
// Runs after a failed test, too, so that a faked clock can't reach the tests that follow.
afterEach(() => void vi.useRealTimers());

const blank = { text: '', photos: [] as readonly PickedMedia[] };
const door = { kind: 'arrival', about: 'order-1' } as const;
const wait = { kind: 'evidence', about: 'wait-1' } as const;
/**
 * The file holds its own name as content. Reading `lift` back later proves that the right photo
 * was kept, whatever path it has by then.
 */
const picked = async (name: string): Promise<PickedMedia> => {
  const path = `temporary/${name}.jpg`;
  await files.write(path, name);
  return { path, file: (await files.read(path)) as File, origin: name };
};

test('what was begun outlives the app until it has arrived, each thing by itself, with its photos', async () => {
  const drafts = start();
  const [first, second] = [await drafts.open(door, blank), await drafts.open(wait, blank)];
  // Adopting copies the file into `drafts/shen` under a random name and removes the picked one.
  // The draft has to be given the returned photo, since only that has the new path.
  const photos = [await drafts.adopt(await picked('door')), await drafts.adopt(await picked('lift'))];
  second.change({ text: '多次拨打' });
  first.change({ text: '门牌在楼后', photos });
  // Storing one draft writes the others of this start as well, which is why the text of `second`
  // is found at the end without a store of its own.
  await first.store();
  // From here on the photos can come only from their copies.
  await files.remove('temporary');

  const next = await start().open(door, blank);
  expect(next).toMatchObject({ id: first.id, version: first.version, content: { text: '门牌在楼后' } });
  expect(next.content.photos.map(({ path }) => path)).toEqual(photos.map(({ path }) => path));
  expect(await next.content.photos[1]?.file.text()).toBe('lift');
  // Two photos become one. The store behind this change writes the shorter list first and then
  // removes the file that no draft names any more.
  next.change(({ photos }) => ({ photos: photos.slice(1) }));
  // change() is not awaited here, so the removal has to be polled for.
  await expect.poll(() => files.list('drafts/shen')).toHaveLength(1);

  // The draft ends, and its last photo is removed with it. The draft about `wait-1` must survive
  // that.
  next.arrive();
  await expect.poll(() => files.list('drafts/shen')).toHaveLength(0);
  expect((await start().open(door, blank)).content).toEqual(blank);
  expect((await start().open(wait, blank)).content.text).toBe('多次拨打');
});

test('what was written just before the session ended elsewhere is there when its writer is back', async () => {
  const drafts = start();
  const draft = await drafts.open(door, blank);
  for (const text of ['在', '在门', '在门口']) draft.change({ text });
  // Not awaited yet, on purpose: close() notes what each draft holds before its first await, so
  // the end() that follows can't take the text out of the last write. Only the last of the three
  // changes has to be found.
  const closing = drafts.close();
  // Its page closes, too, and gives it up.
  draft.end();
  await closing;
  expect((await start().open(door, blank)).content.text).toBe('在门口');
});

test('no photo is left behind that was still being copied at the sign-out', async () => {
  const drafts = start();
  const [first, second] = [await picked('door'), await picked('lift')];
  // Left running, so that the close comes while this adoption is under way. The second one is
  // asked for only after the close.
  const adopting = drafts.adopt(first);
  await drafts.close();
  await files.remove('drafts/shen');
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Neither adoption rejects if its copy is refused: adopt() catches the error, warns and returns
  // the picked photo. Waiting for both makes sure that a late copy would show in the folder.
  await Promise.all([adopting, drafts.adopt(second)]);
  warn.mockRestore();
  expect(await files.list('drafts/shen')).toEqual([]);
});

test('a session that has ended writes nothing over what the next one does', async () => {
  const drafts = start();
  const draft = await drafts.open(door, blank);
  draft.change({ text: '在门口' });
  await draft.store();
  const order: string[] = [];
  // Bound before the spy replaces it, or the mock would call itself.
  const write = storage.write.bind(storage);
  // Each write now takes a turn of the event loop. If close() didn't wait for a write that is
  // under way, `written` would come after `closed`.
  vi.spyOn(storage, 'write').mockImplementation(async (...entry) => {
    await new Promise((resolve) => setTimeout(resolve));
    await write(...entry);
    order.push('written');
  });
  const closing = drafts.close();
  draft.end();
  await closing;
  order.push('closed');
  // A page that goes only now may still write in its form.
  draft.change({ text: '在门口等' });
  // Longer than a delayed write takes, so one that was started by the late change would be in the
  // list by now.
  await new Promise((resolve) => setTimeout(resolve, 5));
  // Once closed, the store step returns before it touches the storage, which by then may belong to
  // the next session.
  expect(order.at(-1)).toBe('closed');
});

test('what has arrived leaves its form, unless somebody has gone on with it', async () => {
  const drafts = start();
  const opened = [await drafts.open(door, blank), await drafts.open(wait, blank)] as const;
  const closed = opened.map((draft) => {
    const arrived = vi.fn();
    draft.listenToArrivals(arrived);
    draft.change({ text: '无人接听' });
    return arrived;
  });
  const [first, second] = opened;
  // Copies the plain values, since the drafts themselves move on with the changes below.
  const sent = opened.map(({ id, version }) => ({ id, version }));
  // Whoever thinks better of a change says the same as before.
  for (const text of ['无人接听。', '无人接听']) first.change({ text });
  // This text differs from what was sent, so the arrival must not empty the form.
  second.change({ text: '无人接听，在楼下等' });
  const stopShowing = second.listen(() => {});
  for (const form of sent) await drafts.found(form);
  // Only the first closes: its text was changed and changed back, so it equals what was sent. The
  // second still has something to say.
  expect(closed.map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  expect(first.content).toEqual(blank);

  // The open form is still the one that has sent the first version; the next one begins with what is left to say.
  const isStillThat = async () => (await drafts.open(wait, blank)).id === sent[1]?.id;
  expect(await isStillThat()).toBe(true);
  stopShowing();
  // With its last listener gone, the draft takes a new id for what is left. Otherwise the next
  // request would go by the id of the one that has arrived.
  expect(await isStillThat()).toBe(false);
  expect(second.content.text).toBe('无人接听，在楼下等');
  await second.store();
  // The new id has to be stored as well, or a restart would bring back the old one.
  expect((await start().open(wait, blank)).id).toBe(second.id);
});

test('what was sent as it opened is known to a later start, and nothing that anybody could miss', async () => {
  const drafts = start();
  const review = await drafts.open({ kind: 'review', about: 'order-1' }, { rating: 5 });
  // Stored without any change: the id has to outlast the app, so that an answer that comes late
  // still finds its form.
  await review.store();
  const next = start();
  expect(await next.begun()).toEqual([]);
  expect((await next.open(review, { rating: 5 })).id).toBe(review.id);
});

test('a form that was emptied again holds nothing that anybody could miss', async () => {
  const drafts = start();
  const [first, second] = [await drafts.open(door, blank), await drafts.open(wait, blank)];
  // Ends with the same content as the blank, so it doesn't count as begun, neither in this start
  // nor in a later one.
  for (const text of ['门牌在楼后', '']) second.change({ text });
  first.change({ text: '门牌在楼后' });
  await first.store();
  expect([await drafts.begun(), await start().begun()]).toEqual([['arrival'], ['arrival']]);
});

test('what can’t be read at the moment is neither overwritten, nor does it win over what was written since', async () => {
  const earlier = start();
  const feedback = { kind: 'feedback', about: '' } as const;
  // Three drafts for three cases: `door` is written in during the failure, `wait` is only open,
  // and `feedback` isn't even opened.
  for (const thing of [door, wait, feedback]) {
    const draft = await earlier.open(thing, blank);
    draft.change({ text: '多次拨打' });
    await draft.store();
  }
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const read = vi.spyOn(storage, 'read').mockRejectedValue(new Error('no answer'));
  const drafts = start();
  // A failed read is only warned about here, so the app goes on with no drafts.
  expect(await drafts.begun()).toEqual([]);
  const [draft, untouched] = [await drafts.open(door, blank), await drafts.open(wait, blank)];
  const shown = vi.fn();
  untouched.listen(() => shown(untouched.content.text));
  draft.change({ text: '在门口' });
  // Writes nothing: the write waits for the read first and gives up when that fails. Otherwise it
  // would replace three stored drafts with what this start knows.
  await draft.store();
  expect(warn).toHaveBeenCalled();
  read.mockRestore();
  warn.mockRestore();
  // Tries the read again, and writes only after the stored drafts have been merged into the open
  // ones.
  await draft.store();
  // The form that was open but untouched takes on the stored text and tells its listener.
  expect(shown).toHaveBeenCalledWith('多次拨打');
  // The running start and a new one have to agree: the newer text for `door`, the stored one for
  // the other two.
  for (const next of [drafts, start()]) {
    const texts = [door, wait, feedback].map(async (thing) => (await next.open(thing, blank)).content.text);
    expect(await Promise.all(texts)).toEqual(['在门口', '多次拨打', '多次拨打']);
  }
});

test('whoever writes on a full phone is told once, and again in the next form', async () => {
  const drafts = start();
  // Dismisses the toast first, so that one left from an earlier step doesn't count as told.
  const isTold = async (write: () => Promise<unknown>) => {
    CorvaneToast.dismiss();
    await write();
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
  // Returns a function, so that the change happens inside isTold, after the dismissal.
  const write = (text: string) => () => {
    draft.change({ text });
    return draft.store();
  };
  expect(await isTold(write('在'))).toBe(true);
  expect(await isTold(write('在门'))).toBe(false);
  // Opening any form makes the next refusal worth telling again.
  await drafts.open(wait, blank);
  // A photo that can't be copied is told of in the same way as a text that can't be written.
  expect(await isTold(() => drafts.adopt(photo))).toBe(true);
  for (const refusal of refusing) refusal.mockRestore();
  expect(await isTold(write('在门口'))).toBe(false);
  expect((await start().open(door, blank)).content.text).toBe('在门口');
});

test('what has arrived leaves its form also when there was no room to keep its photo', async () => {
  const drafts = start();
  const draft = await drafts.open(door, blank);
  const photo = await picked('door');
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Refuses only the copy. The text can still be written, with the photo at its temporary path.
  vi.spyOn(files, 'write').mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
  draft.change({ text: '在门口', photos: [await drafts.adopt(photo)] });
  warn.mockRestore();
  await draft.store();
  // The stored draft now names a file that is gone, so the next start restores it with no photos
  // instead of one.
  await files.remove('temporary');
  // The second start knows only what the first one has written.
  await (await start().open(door, blank)).store();
  const next = start();
  // The id and version are those of the first start. The arrival has to end the draft although its
  // content has lost a photo since it was sent.
  await next.found(draft);
  expect((await next.open(door, blank)).content).toEqual(blank);
});

test('what shows that a customer was called is missed for a day, and gone after a month', async () => {
  // Fakes only the date. Timers stay real, so whatever waits for one still goes on.
  vi.useFakeTimers({ toFake: ['Date'] });
  const draft = await start().open(wait, blank);
  draft.change({ text: '多次拨打' });
  await draft.store();
  expect(await start().begun()).toEqual(['evidence']);
  // The days add up: after 20 the draft is no longer missed but still opens with its text, and
  // after 20 + 11 = 31 it is past the 30 days for which drafts are read back.
  for (const [days, text] of [
    [20, '多次拨打'],
    [11, ''],
  ] as const) {
    vi.advanceTimersByTime(days * 24 * 60 * 60 * 1000);
    expect(await start().begun()).toEqual([]);
    expect((await start().open(wait, blank)).content.text).toBe(text);
  }
});

test('a form is found by what it was known by before, and then by its new name alone', async () => {
  const nothing = { content: '' };
  const named = await start().open({ kind: 'report', about: '举报对象：小林' }, nothing);
  named.change({ content: '没有人开门' });
  await named.store();
  const drafts = start();
  // The former name is tried only because nothing is known as `lin`. The draft that it finds is
  // renamed at once.
  const report = await drafts.open({ kind: 'report', about: 'lin' }, nothing, '举报对象：小林');
  expect(report.content.content).toBe('没有人开门');
  // Finds nothing under the former name, as that draft is called `lin` by now. So two people of
  // one name don't share a report.
  const namesake = await drafts.open({ kind: 'report', about: 'another lin' }, nothing, '举报对象：小林');
  expect(namesake.content.content).toBe('');
});

test('what the build before this one has sent without an answer ends when it turns out to have arrived', async () => {
  // Leaves out `isBlank` and `isFound`, so stored drafts have to be readable without them.
  const kept = (about: string, version: number) => {
    const content = { text: '多次拨打', photos: [] };
    return { id: about, version, kind: 'evidence', about, content, changedAt: Date.now() };
  };
  // Nothing marks this one as blank, yet begun() must not list its kind.
  const emptied = { ...kept('c', 2), kind: 'start', content: blank };
  await storage.write('drafts.shen', JSON.stringify({ drafts: [kept('a', 3), kept('b', 4), emptied] }));
  const drafts = start();
  // Version 3 has arrived for both. That ends `a`, which is still at 3, but not `b`, which has
  // gone on to 4.
  for (const id of ['a', 'b']) await drafts.found({ id, version: 3 });
  const texts = ['a', 'b'].map(
    async (about) => (await drafts.open({ kind: 'evidence', about }, blank)).content.text,
  );
  expect(await Promise.all(texts)).toEqual(['', '多次拨打']);
  expect(await drafts.begun()).toEqual(['evidence']);
});

test('what the first release has kept is in its form, and nowhere else', async () => {
  await storage.write(
    'unsavedForm.refund.shen',
    JSON.stringify({ about: 'order-1', description: '时间不足' }),
  );
  await storage.write('unsavedForm.basicInfo.shen', JSON.stringify({ displayName: '小陆' }));
  // The folder name gives kind and thing: `refusal-sale-1` becomes a refusal about `sale-1`. A
  // name without a known prefix, such as `wait-1`, is evidence about the whole name.
  await files.write('evidence/shen/refusal-sale-1/draft.json', JSON.stringify({ description: '时长足够' }));
  const former = 'evidence/shen/wait-1';
  await files.write(`${former}/temporary-1.jpg`, 'calls');
  const photos = [{ path: `${former}/temporary-1.jpg`, origin: 'calls' }];
  await files.write(`${former}/draft.json`, JSON.stringify({ description: '多次拨打', photos }));
  await files.write(
    'evidence/shen/arrival-order-1/draft.json',
    JSON.stringify({ description: '', photos: [] }),
  );
  // The words of a report lay apart from its pictures.
  const about = '举报对象：小林';
  await storage.write('unsavedForm.report.shen', JSON.stringify({ about, content: '没有人开门' }));
  await files.write('evidence/shen/report/door.jpg', 'door');
  const pictures = [{ path: 'evidence/shen/report/door.jpg' }];
  // Here the description holds whom the report is about, not its words. The pictures join the
  // typed text only if both name the same.
  await files.write(
    'evidence/shen/report/draft.json',
    JSON.stringify({ description: about, photos: pictures }),
  );
  const refund = { kind: 'refund', about: 'order-1' } as const;
  expect((await start().open(refund, { description: '' })).content).toEqual({ description: '时间不足' });
  // The first start has moved everything, not just the refund. The old places are cleared only
  // after the new value is written, so a failure in between loses nothing.
  expect(await storage.read('unsavedForm.refund.shen')).toBeUndefined();
  expect(await files.list('evidence/shen')).toEqual([]);
  const basicInfo = await start().open({ kind: 'basicInfo', about: '' }, {});
  expect(basicInfo.content).toEqual({ displayName: '小陆' });
  expect((await start().open({ kind: 'refusal', about: 'sale-1' }, blank)).content.text).toBe('时长足够');
  const blankReport = { content: '', photos: [] as readonly PickedMedia[] };
  const report = await start().open({ kind: 'report', about }, blankReport);
  // The one empty object asks for exactly one photo, whatever its fields are.
  expect(report.content).toMatchObject({ content: '没有人开门', photos: [{}] });
  expect(await report.content.photos[0]?.file.text()).toBe('door');
  const { content } = await start().open(wait, blank);
  expect(content).toMatchObject({ text: '多次拨打', photos: [{ origin: 'calls' }] });
  expect(await content.photos[0]?.file.text()).toBe('calls');
  expect((await start().open(refund, { description: '' })).content).toEqual({ description: '时间不足' });
});

test('what the first release has sent without an answer ends when it turns out to have arrived', async () => {
  const write = (key: string, value: unknown) => storage.write(`${key}.shen`, JSON.stringify(value));
  // The request id equals the command, so the ids looked for below are the names of the commands.
  const request = (command: string, input: object) => ({ command, requestId: command, input });
  await write('unsavedForm.feedback', {
    about: '',
    category: 'BUG',
    content: '地图打开是空白的，昨天开始的',
  });
  // The space at the end is trimmed before the words are compared with those sent.
  await write('unsavedForm.report', { about: '', category: '其他', content: '没有人开门 ' });
  // A draft takes the id of a request whose text ends with its words. The report does, after the
  // line about the chat partner. The feedback has grown longer than what was sent, so it keeps an
  // id of its own. The last request belongs to no such form and has no text at all.
  await write('journal', [
    request('createFeedback', { category: 'BUG', content: '地图打开是空白的' }),
    request('createReport', { category: '其他', description: '聊天对象：小林\n没有人开门' }),
    request('setDefaultAddress', {}),
  ]);
  const drafts = start();
  // Version 1 is what drafts that were taken over begin with.
  for (const id of ['createFeedback', 'createReport']) await drafts.found({ id, version: 1 });
  const left = async (kind: 'feedback' | 'report') =>
    (await drafts.open({ kind, about: '' }, { content: '' })).content.content;
  expect([await left('feedback'), await left('report')]).toEqual(['地图打开是空白的，昨天开始的', '']);
});
