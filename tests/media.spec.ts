/*
 * Picks files the way a person does and checks what the app makes of them, once on the kit's page
 * in a plain browser and once in a chat where a phone's host is played. In the second test the
 * phone sends the covers before the files arrive, and each cover has to find its file by request
 * and index.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FileChooser } from '@playwright/test';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { playPhone, signIn } from './steps.ts';

const photo = (name: string) => join(import.meta.dirname, '../demo/media/technicians', name);

test('a person adds pictures from the album, or thinks better of it', async ({ open, expectedErrors }) => {
  expectedErrors.push(/missing\.png/);
  const page = await open('/lab/kit.html?only=images');
  const pictures = page.getByRole('button', { name: '删除图片' });
  const before = await pictures.count();
  let album: FileChooser | undefined;
  const openAlbum = () =>
    expect(async () => {
      // Begins to listen before the tap, or the event could be over already. One second is enough
      // to tell that a tap was lost and to try again.
      const opening = page.waitForEvent('filechooser', { timeout: 1000 });
      // A page that has just opened takes two quick taps for one.
      await page.getByRole('button', { name: '添加图片' }).first().tap();
      album = await opening;
    }).toPass();

  await openAlbum();
  // The browser's sign that nothing was chosen. The album has to open again afterwards.
  await album?.element().dispatchEvent('cancel');
  await openAlbum();
  await album?.setFiles([photo('man-01.webp'), photo('man-02.webp')]);
  await expect(pictures).toHaveCount(before + 2);
});

/** Browsers play it as a video without a picture. */
function silenceOf(seconds: number) {
  const rate = 3_000;
  // A WAV file has 44 bytes of header; after it, 128 is silence in samples of 8 bits without a
  // sign.
  const recording = Buffer.alloc(44 + seconds * rate, 128);
  recording.write('RIFF----WAVEfmt ', 'latin1');
  recording.writeUInt32LE(recording.length - 8, 4);
  // The header fields in order: 16 bytes of format, then PCM with one channel, samples per second,
  // bytes per second, and one byte per sample with 8 bits. Two of the numbers hold a pair of
  // 16-bit fields each, the lower half first.
  for (const [place, value] of [16, 0x1_00_01, rate, rate, 0x8_00_01].entries()) {
    recording.writeUInt32LE(value, 16 + place * 4);
  }
  recording.write('data', 36, 'latin1');
  recording.writeUInt32LE(seconds * rate, 40);
  return recording;
}

test('a chat has the covers of what is picked while the phone still prepares the files', async ({ page }) => {
  await playPhone(page, { consent: true });
  await page.goto('/lab/places.html');
  await signIn(page, people[0]);
  const opening = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '聊天相册' }).click();
  const album = await opening;
  await page.evaluate(async () => {
    const channel = 'cn.kestrafe.customer/chat_album';
    const [observed] = window.__host?.calls(channel, 'observe') ?? [];
    const { requestId } = (observed?.args[0] ?? {}) as { requestId: string };
    const cover = (id: string, index: number) =>
      window.__host?.call(channel, 'thumbnail', {
        requestId: id,
        index,
        bytes: new Uint8Array([10 + index]),
      });
    // A cover of another request must be ignored. The right ones come out of order, 12, 10 and 11
    // for the files 2, 0 and 1.
    await cover('another choice', 0);
    for (const index of [2, 0, 1]) await cover(requestId, index);
  });
  const clip = { name: 'clip.mp4', mimeType: 'video/mp4', buffer: Buffer.from('a video') };
  const path = photo('man-01.webp');
  const picture = { name: 'man.webp', mimeType: 'image/webp', buffer: await readFile(path) };
  // Only the phone can read this one.
  await page.evaluate(() =>
    window.__host?.answer('cn.kestrafe.customer/image_encoder', 'encodeJpeg', new Uint8Array([1, 2, 3])),
  );
  const heic = { name: 'IMG_0001.HEIC', mimeType: 'image/heic', buffer: Buffer.from('a photo') };
  // One second more than the five minutes allowed, so this file is left out and the message
  // appears instead.
  const long = { name: 'long.mp4', mimeType: 'video/mp4', buffer: silenceOf(301) };
  await album.setFiles([picture, clip, heic, long]);
  await expect(page.getByLabel('结果')).toHaveText(
    '等一下 12 10 单个视频最长可发送 5 分钟 jpg:10 mp4:11 jpg:12',
  );
  const encoded = await page.evaluate(() => {
    const [call] = window.__host?.calls('cn.kestrafe.customer/image_encoder') ?? [];
    const { bytes } = Object(call?.args[0]) as { bytes?: Uint8Array };
    return new TextDecoder().decode(bytes);
  });
  // The phone got the photo's bytes unchanged. Without a call the text would be empty, and this
  // would fail.
  expect(encoded).toBe('a photo');
});
