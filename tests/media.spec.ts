import { join } from 'node:path';
import type { FileChooser } from '@playwright/test';
import { expect, test } from './fixtures.ts';

const photo = (name: string) => join(import.meta.dirname, '../demo/media/technicians', name);

test('a person adds pictures from the album, or thinks better of it', async ({ open, expectedErrors }) => {
  expectedErrors.push(/missing\.png/);
  const page = await open('/lab/kit.html?only=images');
  const pictures = page.getByRole('button', { name: '删除图片' });
  const before = await pictures.count();
  let album: FileChooser | undefined;
  const openAlbum = () =>
    expect(async () => {
      const opening = page.waitForEvent('filechooser', { timeout: 1000 });
      // A page that has just opened takes two quick taps for one.
      await page.getByRole('button', { name: '添加图片' }).first().tap();
      album = await opening;
    }).toPass();

  await openAlbum();
  await album?.element().dispatchEvent('cancel');
  await openAlbum();
  await album?.setFiles([photo('man-01.webp'), photo('man-02.webp')]);
  await expect(pictures).toHaveCount(before + 2);
});
