import { join } from 'node:path';
import { expect, test } from './fixtures.ts';

const photo = (name: string) => join(import.meta.dirname, '../demo/media', name);

test('a person adds pictures from the album, or thinks better of it', async ({ open, expectedErrors }) => {
  expectedErrors.push(/missing\.png/);
  const page = await open('/lab/kit.html?only=images');
  const add = page.getByRole('button', { name: '添加图片' }).first();
  const pictures = page.getByRole('button', { name: '删除图片' });
  const before = await pictures.count();

  const closed = page.waitForEvent('filechooser');
  await add.tap();
  await (await closed).element().dispatchEvent('cancel');

  const chooser = page.waitForEvent('filechooser');
  await add.tap();
  await (await chooser).setFiles([photo('technicians/man-01.webp'), photo('technicians/man-02.webp')]);
  await expect(pictures).toHaveCount(before + 2);
});
