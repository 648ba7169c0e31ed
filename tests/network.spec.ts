import { createHash, randomBytes } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { realtime } from '#demo/areas/realtime.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { uploads } from '#demo/areas/uploads.ts';
import { expect, test } from './fixtures.ts';
import { press } from './steps.ts';

const value = (page: Page, label: string) => page.getByLabel(label, { exact: true });

async function signIn(open: (path: string) => Promise<Page>) {
  const page = await open('/lab/network.html');
  await press(page, '登录');
  await expect(value(page, '账号')).toHaveText('account-13800000001');
  return page;
}

test('a session outlives its token, a lost answer and a reload', async ({ open, demo }) => {
  const refreshes = () => demo.control.requests('POST /public/auth/refresh');
  const page = await signIn(open);

  demo.use(sessions).actions.expireAccessTokens();
  await press(page, '同时问三次');
  await expect(value(page, '回答')).toHaveText('好 好 好');
  expect(refreshes()).toHaveLength(1);

  // The backend has given new tokens, but the page is gone before it can keep them.
  demo.use(sessions).actions.expireAccessTokens();
  demo.control.disturb('POST /public/auth/refresh', { lose: 'answer' });
  await press(page, '同时问三次');
  await expect.poll(() => refreshes().length).toBe(2);
  await page.reload();
  await press(page, '同时问三次');
  await expect(value(page, '回答')).toHaveText('好 好 好');
  const [, unheard, repeated] = refreshes().map(({ body }) => body);
  expect(repeated).toEqual(unheard);
  await expect(value(page, '订单连接')).toHaveText('1');
});

test('a storage that hangs, and one that the browser has closed, hold up no sign-in', async ({
  open,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/The secure storage does not answer/);
  await page.clock.install();
  await page.addInitScript(() => {
    const { open } = IDBFactory.prototype;
    IDBFactory.prototype.open = () => {
      IDBFactory.prototype.open = open;
      return {} as IDBOpenDBRequest;
    };
  });
  await open('/lab/network.html');
  await press(page, '登录');
  await page.clock.runFor('00:10');
  await expect(value(page, '账号')).toHaveText('account-13800000001');

  const browser = await page.context().newCDPSession(page);
  const origin = new URL(page.url()).origin;
  await browser.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' });
  await press(page, '退出登录');
  await expect(value(page, '账号')).toHaveText('没有登录');
  await press(page, '登录');
  await expect(value(page, '账号')).toHaveText('account-13800000001');
});

test('the socket comes back after every kind of end', async ({ open, demo }) => {
  const page = await signIn(open);
  const connections = async (count: number) => {
    await expect(value(page, '订单连接')).toHaveText(String(count));
  };
  await connections(1);
  await expect(value(page, '聊天连接')).toHaveText('1');

  demo.use(realtime).actions.loseConnections();
  await connections(2);
  demo.use(realtime).actions.endOrders();
  await connections(3);
  await expect(value(page, '聊天连接')).toHaveText('2');

  // Now it is refused at the door and needs a new token.
  demo.use(sessions).actions.expireAccessTokens();
  demo.use(realtime).actions.loseConnections();
  await connections(4);
  expect(demo.control.requests('POST /public/auth/refresh')).toHaveLength(1);
});

test('an interrupted video goes on with its next part after a restart', async ({ open, demo }) => {
  // So the backend says that no upload for this message was begun yet.
  const page = await signIn(open);
  const video = await pickVideo(page, 20);
  const sentParts = () =>
    demo.control
      .requests('POST /account/conversations/*/uploads/*/parts/*')
      .map(({ path }) => Number(path.at(-1)));

  demo.control.disturb('POST /account/conversations/*/uploads/*/parts/4', {
    lose: 'request',
    delayMs: 2000,
  });
  await press(page, '发送视频');
  await expect.poll(sentParts).toEqual([1, 2, 3, 4]);
  await expect(value(page, '进度')).toHaveText('75%');

  await page.reload();
  await press(page, '发送视频');
  await expect(value(page, '进度')).toHaveText('已发送');
  expect(sentParts()).toEqual([1, 2, 3, 4, 4]);
  expect(demo.use(uploads).actions.checksum('lab-video')).toBe(
    createHash('sha256').update(video).digest('hex'),
  );
});

test('a video that is cut short while it is sent has to be picked again', async ({ open, demo }) => {
  const page = await signIn(open);
  await pickVideo(page, 12);
  demo.control.disturb('POST /account/conversations/*/uploads/*/parts/1', { delayMs: 500 });
  await press(page, '发送视频');
  await expect(value(page, '进度')).toHaveText('0%');
  await page.evaluate(async () => {
    const lab = await (await navigator.storage.getDirectory()).getDirectoryHandle('files');
    const file = await (await lab.getDirectoryHandle('lab')).getFileHandle('video.mp4');
    const writable = await file.createWritable({ keepExistingData: true });
    await writable.truncate(1000);
    await writable.close();
  });
  await expect(value(page, '进度')).toHaveText('读取待发送视频失败，请重新选择视频');
});

async function pickVideo(page: Page, mebibytes: number) {
  const video = randomBytes(mebibytes * 1024 * 1024);
  const file = test.info().outputPath('visit.mp4');
  await writeFile(file, video);
  await page.getByLabel('视频').setInputFiles(file);
  await expect(value(page, '进度')).toHaveText('已存好');
  return video;
}

test('pictures are sent upright, small and on white', async ({ open }) => {
  const page = await open('/lab/network.html');
  const picked = page.getByLabel('图片');

  const photo = lyingOnItsSide(await halfRedPicture(page, 'image/jpeg'));
  await picked.setInputFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: photo });
  await expect(value(page, '尺寸')).toHaveText('320 × 640');
  expect(await preparedColours(page)).toEqual(['red', 'black']);

  const drawing = await halfRedPicture(page, 'image/png');
  await picked.setInputFiles({ name: 'drawing.png', mimeType: 'image/png', buffer: drawing });
  await expect(value(page, '尺寸')).toHaveText('640 × 320');
  expect(await preparedColours(page)).toEqual(['red', 'white']);
});

/** 800 × 400, red on the left and else see-through, which a JPEG shows as black. */
async function halfRedPicture(page: Page, type: string) {
  const bytes = await page.evaluate(async (type) => {
    const canvas = new OffscreenCanvas(800, 400);
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.fillStyle = 'red';
    context.fillRect(0, 0, 400, 400);
    return [...new Uint8Array(await (await canvas.convertToBlob({ type })).arrayBuffer())];
  }, type);
  return Buffer.from(bytes);
}

/** As an upright camera writes it: lying on its side, with the note (orientation 6) to turn it. */
function lyingOnItsSide(jpeg: Buffer) {
  const note = 'ffe10022 457869660000 49492a0008000000 0100 1201 0300 01000000 06000000 00000000';
  return Buffer.concat([jpeg.subarray(0, 2), Buffer.from(note.replaceAll(' ', ''), 'hex'), jpeg.subarray(2)]);
}

/** The colours in the first and in the last corner of the prepared picture. */
function preparedColours(page: Page) {
  return page.getByAltText('压缩后的图片').evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.drawImage(image, 0, 0);
    return [
      [5, 5],
      [canvas.width - 5, canvas.height - 5],
    ].map(([x = 0, y = 0]) => {
      const [red = 0, green = 0] = context.getImageData(x, y, 1, 1).data;
      return red < 50 ? 'black' : green < 50 ? 'red' : 'white';
    });
  });
}
