import type { Page } from '@playwright/test';
import { people } from '#demo/people.ts';
import type { HostSceneChange } from '#platform/host/host-script.ts';
import { expect, test } from './fixtures.ts';
import { playPhone, press, signIn } from './steps.ts';

const outcome = (page: Page) => page.getByLabel('结果');
const deck = (page: Page) => page.getByTestId('cameraControlDeck');
const change = (page: Page, scene: HostSceneChange) =>
  page.evaluate((scene) => window.__host?.set(scene), scene);

async function openCamera(page: Page, name: string, scene: HostSceneChange = {}) {
  await playPhone(page, { consent: true, ...scene });
  await page.goto('/lab/places.html');
  await signIn(page, people[0]);
  await press(page, name);
}

/** Puts the finger on the shutter and leaves it there until the video has run that long. */
async function hold(page: Page, until: RegExp) {
  const box = await page.getByTestId('cameraShutter').boundingBox();
  const middle = { x: (box?.x ?? 0) + 50, y: (box?.y ?? 0) + 50 };
  await page.mouse.move(middle.x, middle.y);
  await page.mouse.down();
  await expect(deck(page)).toContainText(until, { timeout: 30_000 });
  return middle;
}

test('a tap takes a photo, a hold a video, and a finger that slides up takes it back', async ({ page }) => {
  await openCamera(page, '拍摄');
  await expect(deck(page)).toContainText('轻触拍照，按住摄像');
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await page.getByTestId('cameraShutter').click();
  await expect(page.getByRole('img', { name: '刚拍的照片' })).toHaveJSProperty('naturalWidth', 1280);
  await press(page, '重新拍摄');

  await test.step('sliding up arms the cancellation, and letting go there keeps nothing', async () => {
    const { x, y } = await hold(page, /00:0[1-5]/);
    await page.mouse.move(x, y - 72);
    await expect(deck(page)).toContainText('松开取消');
    await page.mouse.move(x, y - 71);
    await expect(deck(page)).toContainText('上滑取消');
    await page.mouse.move(x, y - 100);
    await page.mouse.up();
    await expect(deck(page)).toContainText('轻触拍照，按住摄像');
  });

  await test.step('a call ends the video, and afterwards the camera is there again', async () => {
    await hold(page, /00:0[1-5]/);
    await change(page, { lifecycle: 'paused' });
    await page.mouse.up();
    await expect(page.locator('video')).toHaveCount(0);
    await change(page, { lifecycle: 'resumed' });
    await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
    await expect(deck(page)).toContainText('轻触拍照，按住摄像');
  });

  await hold(page, /00:1[2-4]/);
  await page.mouse.up();
  await press(page, '使用');
  // Older browsers write WebM.
  await expect(outcome(page)).toHaveText(/^video (mp4|webm) 1[2-4]$/);
});

test('a refusal leads to the settings, and whoever comes back from there can go on', async ({ page }) => {
  const permissions = { camera: 'askable', microphone: 'askable' } as const;
  await openCamera(page, '拍摄', { permissions, whenAsked: { microphone: 'denied' } });
  await expect(page.getByRole('heading', { name: '需要相机和麦克风权限' })).toBeVisible();
  await press(page, '前往设置');
  await change(page, { lifecycle: 'paused' });
  await change(page, { lifecycle: 'resumed', permissions: { microphone: 'granted' } });
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
});

test('a technician’s promise is at least ten seconds long, and what happens to it is known', async ({
  page,
}) => {
  await openCamera(page, '承诺视频');
  const shutter = page.getByTestId('cameraShutter');
  await expect(deck(page)).toContainText('点击开始录制');
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await shutter.dblclick();
  await expect(deck(page)).toContainText(/00:0[1-5]/);
  await shutter.click();
  await expect(page.getByTestId('toast')).toHaveText('请至少录制 10 秒');

  await expect(deck(page)).toContainText('点击开始录制');
  await shutter.click();
  await expect(deck(page)).toContainText(/00:1\d/, { timeout: 30_000 });
  await shutter.click();
  await press(page, '确认并提交');
  await expect(outcome(page)).toHaveText(/^video (mp4|webm) 1\d RECORDING_TOO_SHORT$/);
});

test('a promise whose file has gone has to be recorded again, and one that can’t be played can be used', async ({
  page,
}) => {
  await page.clock.install();
  await openCamera(page, '承诺视频');
  const shutter = page.getByTestId('cameraShutter');
  const record = async () => {
    await expect(deck(page)).toContainText('点击开始录制');
    await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
    await shutter.click();
    await expect(deck(page)).toContainText('00:01');
    await page.clock.fastForward(11_000);
    await shutter.click();
  };
  await page.evaluate(() => {
    const { getFile } = FileSystemFileHandle.prototype;
    FileSystemFileHandle.prototype.getFile = async () => {
      FileSystemFileHandle.prototype.getFile = getFile;
      throw new DOMException('', 'NotFoundError');
    };
  });
  await record();
  await expect(page.getByTestId('toast')).toHaveText('无法读取录像文件，请重新录制');

  await page.evaluate(() => {
    FileSystemFileHandle.prototype.getFile = async () => new File(['no video'], 'promise.mp4');
  });
  await record();
  await expect(page.getByText('本机无法预览，可直接提交或重新录制')).toBeVisible();
  await press(page, '确认并提交');
  await expect(outcome(page)).toHaveText(/^video (mp4|webm) 1\d FILE_UNREADABLE PREVIEW_INIT_FAILED$/);
});
