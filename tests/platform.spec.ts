import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';

const page = '/lab/platform.html';
const value = (page: Page, label: string) => page.getByLabel(label, { exact: true });

async function write(page: Page, text: string, button: string) {
  await value(page, '内容').fill(text);
  await page.getByRole('button', { name: button }).click();
}

test('notes and a file are there again after a reload', async ({ open }) => {
  const lab = await open(page);
  await expect(value(lab, '笔记')).toHaveText('没有');
  await write(lab, '第一条笔记', '写入笔记');
  await write(lab, '一封信', '写入文件');
  await expect(value(lab, '笔记')).toHaveText('第一条笔记');
  await expect(value(lab, '文件')).toHaveText('一封信');
  await lab.reload();
  await expect(value(lab, '笔记')).toHaveText('第一条笔记');
  await expect(value(lab, '文件')).toHaveText('一封信');
});
