/*
 * Drives the lab page in a real browser to check what the platform layer keeps on a device: notes
 * in a database, files, a secret, the one-window lock and the signals of a host phone. The tests
 * work through labelled fields and buttons, and reload the page to separate what was stored from
 * what was just shown. Where the page can't tell enough, helper functions are sent into the
 * browser to read, create or damage stored files directly. Such helpers are serialized, so they
 * can use nothing but their arguments and browser globals.
 */
import type { Page } from '@playwright/test';
import { expectedWalk } from '#platform/files/files-scenario.ts';
import { expect, test } from './fixtures.ts';
import { playPhone, press } from './steps.ts';

const lab = '/lab/platform.html';
/**
 * An exact match is needed because labels contain one another: without it, 文件 would also find
 * 文件检查.
 */
const shown = (page: Page, label: string) => page.getByLabel(label, { exact: true });

/**
 * Returns once the button is pressed, not once the text is stored. Callers wait for a visible
 * result before they reload or look at storage.
 */
async function write(page: Page, text: string, button: string) {
  await shown(page, '内容').fill(text);
  await press(page, button);
}

test('an encrypted database and a file outlive a reload, and no note lies in the clear', async ({ open }) => {
  const page = await open(lab);
  await write(page, '第一条笔记', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('第一条笔记');
  await write(page, '一封信', '写入文件');
  await expect(shown(page, '文件')).toHaveText('一封信');

  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('第一条笔记');
  await expect(shown(page, '文件')).toHaveText('一封信');

  // Another page: while the database is open, nobody else can read its file.
  await open('/lab/navigation.html');
  // The letter is searched for as a counter-check. It has to turn up in its file, which proves
  // that the search reads stored bytes, so the empty lists for the note and the SQL mean
  // something.
  const found = await page.evaluate(findInStoredBytes, ['第一条笔记', 'CREATE TABLE', '一封信']);
  expect(found).toEqual({ 第一条笔记: [], 'CREATE TABLE': [], 一封信: ['/files/lab/letter.txt'] });
});

/** The paths of all files in the browser's private file system that hold one of the texts. */
async function findInStoredBytes(texts: readonly string[]): Promise<Record<string, string[]>> {
  // A text that is found nowhere keeps its empty list, so the result names each text that was
  // asked for.
  const found: Record<string, string[]> = Object.fromEntries(texts.map((text) => [text, []]));
  const search = async (folder: FileSystemDirectoryHandle, path: string): Promise<void> => {
    for await (const [name, entry] of folder.entries()) {
      if (entry instanceof FileSystemDirectoryHandle) await search(entry, `${path}/${name}`);
      if (!(entry instanceof FileSystemFileHandle)) continue;
      // Binary files are decoded as UTF-8 too. Bytes that aren't valid text become replacement
      // characters, while readable text between them can still be found.
      const content = await (await entry.getFile()).text();
      for (const text of texts) if (content.includes(text)) found[text]?.push(`${path}/${name}`);
    }
  };
  await search(await navigator.storage.getDirectory(), '');
  return found;
}

test('a database that its key no longer opens is made anew', async ({ open }) => {
  const page = await open(lab);
  await write(page, '旧的', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('旧的');
  await press(page, '换掉钥匙');
  // 没有 shows that the old note is gone and the page still runs. The write and reload after it
  // prove that the new database lasts under its new key.
  await expect(shown(page, '笔记')).toHaveText('没有');
  await write(page, '新的', '写入笔记');
  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('新的');
});

test('what one phone has stored, another one that copied its files can’t open', async ({ open, page }) => {
  await playPhone(page, { keyStore: 'first phone' });
  await open(lab);
  await write(page, '一条笔记', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('一条笔记');
  await write(page, '一个秘密', '写入秘密');
  await expect(shown(page, '秘密')).toHaveText('一个秘密');
  // With the same key store a reload brings both back, so their absence further down can be put
  // down to the changed key store alone.
  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('一条笔记');
  await expect(shown(page, '秘密')).toHaveText('一个秘密');

  // The page stays in its browser context, so the stored files are still there and just the key
  // store differs. It has to be set before the reload, which is when the app starts again.
  await playPhone(page, { keyStore: 'second phone' });
  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('没有');
  await expect(shown(page, '秘密')).toHaveText('没有');
  await write(page, '新的', '写入秘密');
  await expect(shown(page, '秘密')).toHaveText('新的');
  await page.reload();
  await expect(shown(page, '秘密')).toHaveText('新的');
});

test('what a dying app left half done is made good by the next start', async ({ open }) => {
  const page = await open('/lab/navigation.html');
  // The first opening of the database got no further than the first of its files.
  await page.evaluate(createFile, 'databases/lab-notes/.opaque/first');
  await open(lab);
  await write(page, '一条笔记', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('一条笔记');

  await write(page, '一封信', '写入文件');
  await expect(shown(page, '文件')).toHaveText('一封信');
  // This is how the browser names the copy that it writes to.
  await page.evaluate(createFile, 'files/lab/letter.txt.crswap');
  await page.reload();
  await press(page, '检查文件');
  // The listing below reads once without retrying, so the file check must have finished first.
  await expect(shown(page, '文件检查')).not.toBeEmpty();
  const left = await page.evaluate(async () => {
    const files = await (await navigator.storage.getDirectory()).getDirectoryHandle('files');
    const names: string[] = [];
    for await (const name of (await files.getDirectoryHandle('lab')).keys()) names.push(name);
    return names;
  });
  expect(left).toEqual(['letter.txt']);
});

async function createFile(path: string): Promise<void> {
  // Reversing puts the file name in front: files/lab/letter.txt gives the name letter.txt and the
  // folders lab, files. The loop reverses those again to walk from the root down to files, then
  // lab.
  const [name = '', ...folders] = path.split('/').reverse();
  let folder = await navigator.storage.getDirectory();
  for (const below of folders.reverse()) folder = await folder.getDirectoryHandle(below, { create: true });
  await folder.getFileHandle(name, { create: true });
}

test('a database whose file was damaged is made anew by the first query that meets the damage', async ({
  open,
  expectedErrors,
}) => {
  const page = await open(lab);
  await write(page, '旧的', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('旧的');
  await press(page, '关闭数据库');
  // Closing takes a while after the press. Until the file can be written to, the helper answers
  // 'in use', and polling calls it again.
  await expect.poll(() => page.evaluate(damageDatabase)).toBe('damaged');

  // The error comes up while the page loads, so it has to be announced before the reload.
  expectedErrors.push(/DatabaseError: .*, in: select "text" from "notes"/);
  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('没有');
  await write(page, '新的', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('新的');
  await page.reload();
  await expect(shown(page, '笔记')).toHaveText('新的');
});

/** Overwrites all but the first page of a database, which holds the version and where the tables lie. */
async function damageDatabase() {
  const root = await navigator.storage.getDirectory();
  const pool = await (await root.getDirectoryHandle('databases')).getDirectoryHandle('lab-notes');
  for await (const handle of (await pool.getDirectoryHandle('.opaque')).values()) {
    if (!(handle instanceof FileSystemFileHandle)) continue;
    const file = await handle.getFile();
    // The start of a pool file holds its path, padded with zero bytes. Everything from the first
    // zero on is cut away; the s flag lets the dot cross line breaks in the bytes that follow.
    const pathInPool = (await file.slice(0, 64).text()).replace(/\0.*/s, '');
    // Damage begins at byte 8192. A file of 20480 bytes gets 12288 bytes of 7 and keeps its
    // length; one of 8192 bytes or fewer is passed over.
    const position = 4096 * 2;
    if (pathInPool !== '/database-1' || file.size <= position) continue;
    // Opening a writer fails while somebody holds the file, which becomes 'in use' instead of an
    // error. Without keepExistingData the writer would start from an empty file, and the bytes
    // before the position would be lost as well.
    const writer = await handle.createWritable({ keepExistingData: true }).catch(() => undefined);
    if (writer === undefined) return 'in use';
    await writer.write({ type: 'write', position, data: new Uint8Array(file.size - position).fill(7) });
    // What was written goes to a temporary copy and replaces the file at this point.
    await writer.close();
    return 'damaged';
  }
  return 'missing';
}

test('a full disk is told by whatever had to be stored, and everything works again after it', async ({
  open,
  demo,
}) => {
  const page = await open(lab);
  await write(page, '一条笔记', '写入笔记');
  await expect(shown(page, '笔记')).toHaveText('一条笔记');
  const browser = await page.context().newCDPSession(page);
  // Called without a number, it lifts the override and gives the origin its ordinary quota back.
  const limit = (quotaSize?: number) =>
    browser.send('Storage.overrideQuotaForOrigin', { origin: demo.url, quotaSize });
  const stores = ['写入笔记', '写入文件'];

  await limit(1);
  for (const store of stores) {
    // The character takes three bytes in UTF-8, so this asks for about 3 MB where a single byte is
    // allowed.
    await write(page, '长'.repeat(1_000_000), store);
    await expect(shown(page, '失败'), store).toHaveText('存储空间不足，请清理手机空间后重试');
  }
  await limit();
  for (const store of stores) {
    await write(page, '短', store);
    await expect(shown(page, '失败'), store).toBeEmpty();
  }
  // The long note left nothing behind: the list has the note from before the full disk and the
  // short one from after it.
  await expect(shown(page, '笔记')).toHaveText('一条笔记、短');

  // Where a copy finds no room, Chromium often says that it can't read what it copies.
  const usage = await page.evaluate(async () => {
    // The replaced write lasts as long as this document, so the page must not be reloaded before
    // the last check.
    FileSystemWritableFileStream.prototype.write = () =>
      Promise.reject(new DOMException('', 'NotReadableError'));
    return (await navigator.storage.estimate()).usage ?? 0;
  });
  // Room for 1,000,000 more bytes is too little for the 3,000,000 that follow. That shortage is
  // what lets the app read the misleading error as a full disk.
  await limit(usage + 1_000_000);
  await write(page, '长'.repeat(1_000_000), '写入文件');
  await expect(shown(page, '失败')).toHaveText('存储空间不足，请清理手机空间后重试');
});

test('whoever watches a query is told once per commit', async ({ open }) => {
  const page = await open(lab);
  await expect(shown(page, '通知次数')).toHaveText('1');
  await write(page, '笔记', '一次写入两条');
  await expect(shown(page, '笔记')).toHaveText('笔记一、笔记二');
  // The count goes from 1 to 2, not to 3, although two notes were written: both belong to one
  // commit.
  await expect(shown(page, '通知次数')).toHaveText('2');
});

test('files on a device behave like those in memory', async ({ open }) => {
  const page = await open(lab);
  await press(page, '检查文件');
  await expect(shown(page, '文件检查')).not.toBeEmpty();
  const seen = JSON.parse((await shown(page, '文件检查').textContent()) ?? '');
  // The page hands over its result as JSON, which drops undefined properties. The expectation
  // takes the same way so that both have the same shape.
  expect(seen).toEqual(JSON.parse(JSON.stringify(expectedWalk)));
});

test('one window at a time: a second one says so and can take over', async ({ open, demo, context }) => {
  const first = await open(lab);
  await write(first, '一条笔记', '写入笔记');
  await expect(shown(first, '笔记')).toHaveText('一条笔记');

  const second = await context.newPage();
  await second.goto(demo.url + lab);
  await expect(shown(second, '窗口')).toHaveText('elsewhere');
  // Twice, as in a double click.
  await second.getByRole('button', { name: '在这里使用' }).evaluate((button: HTMLElement) => {
    button.click();
    button.click();
  });
  await expect(shown(second, '笔记')).toHaveText('一条笔记');
  await expect(shown(first, '窗口')).toHaveText('elsewhere');
});

test('a test can play the phone', async ({ open, page }) => {
  // An init script runs before the page's own scripts, so the scene has to be registered before
  // the page is opened.
  await page.addInitScript(() => {
    window.__hostScene = { textScale: 1.3, safeArea: { top: 24, bottom: 16 } };
  });
  await open(lab);
  const variable = (name: string) =>
    page.evaluate((name) => document.documentElement.style.getPropertyValue(name), name);
  // The variables below are read once, without retrying. Waiting for the window to be held makes
  // sure that the app has started.
  await expect(shown(page, '窗口')).toHaveText('held');
  expect(await variable('--text-scale')).toBe('1.3');
  expect(await variable('--safe-top')).toBe('24px');

  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused', keyboardInset: 300 }));
  await expect(shown(page, '前后台')).toHaveText('paused');
  expect(await variable('--keyboard-inset')).toBe('300px');

  await page.evaluate(() => window.__host?.back());
  await page.keyboard.press('Escape');
  await press(page, '检查文件');
  await page.goBack();
  // Three ways back are counted alike: the host's own signal, the Escape key and the browser's
  // history.
  await expect(shown(page, '返回次数')).toHaveText('3');
});
