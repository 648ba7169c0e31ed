import { join } from 'node:path';
import { expect, type Page } from '@playwright/test';
import { chooseFiles, openTab, press } from './steps.ts';

/* What an applicant does on the way to the workbench, wherever a story needs it. */

const photo = join(import.meta.dirname, '../demo/media/technicians/man-01.webp');

export const paper = (page: Page, code: string) => page.getByTestId(`certification-${code}`);

export async function openApplication(page: Page) {
  await openTab(page, '我的');
  await page.getByTestId('customerWorkerApplicationTool').click();
}

export async function chooseFromAlbum(page: Page, code: string) {
  await paper(page, code).getByRole('button', { name: '上传材料' }).click();
  // The sheet of the photo before may still be moving out.
  await chooseFiles(page, page.getByRole('button', { name: '从相册选择' }).last(), photo);
}

export async function uploadPapers(page: Page, codes: readonly string[]) {
  for (const code of codes) {
    await chooseFromAlbum(page, code);
    await expect(paper(page, code)).toContainText('已上传');
  }
}

export async function takeSelfie(page: Page) {
  await paper(page, 'SELFIE').getByRole('button', { name: '上传材料' }).click();
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await page.getByTestId('cameraShutter').click();
  await press(page, '使用');
  await expect(paper(page, 'SELFIE')).toContainText('已上传');
}

async function chooseRegion(page: Page, field: RegExp, sheet: string) {
  await press(page, field);
  await page.getByRole('dialog', { name: sheet, exact: true }).getByRole('button', { name: '确认' }).click();
}

/** All but the name of the bank and its branch. */
export async function fillReceivingAccount(page: Page, { phone }: { phone: string }) {
  await page.getByRole('textbox', { name: '银行卡号' }).pressSequentially('62220212345678901');
  await chooseRegion(page, /^开户行所在地/, '选择省市');
  await page.getByRole('textbox', { name: '联系电话' }).fill(phone);
  await page.getByRole('textbox', { name: '经营详细地址' }).fill('体育场路 100 号');
  await chooseRegion(page, /^经营地区/, '选择省市区');
}

export async function chooseBank(page: Page) {
  await press(page, /^银行名称/);
  await page.getByPlaceholder('搜索银行名称').fill('icbc');
  await page.getByRole('radio', { name: '中国工商银行' }).click();
  await page.getByRole('textbox', { name: '开户支行名称' }).fill('武林支行');
  await press(page, '保存收款银行账号信息');
}

export async function submitApplication(page: Page, name: string) {
  const confirm = page.getByRole('button', { name: '确认提交', exact: true });
  // A tap that follows another one within moments may still belong to that one.
  await expect(async () => {
    if (!(await confirm.isVisible())) await press(page, name);
    await expect(confirm).toBeVisible({ timeout: 2_000 });
  }).toPass();
  await confirm.click();
  await expect(page.getByText('申请已提交，请等待平台审核')).toBeVisible();
  await expect(page.getByText('平台审核中')).toBeVisible();
}

export async function recordCommitment(page: Page) {
  await page.getByRole('checkbox').check();
  await press(page, '开始录制');
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await page.getByTestId('cameraShutter').click();
  await expect(page.getByTestId('cameraControlDeck')).toContainText(/00:1\d/, { timeout: 30_000 });
  await page.getByTestId('cameraShutter').click();
  await expect(page.getByRole('button', { name: '确认并提交' })).toBeVisible();
}
