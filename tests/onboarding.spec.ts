import type { Page, Request } from '@playwright/test';
import { textDigest } from '#core/text-digest.ts';
import { workerApplication } from '#demo/areas/worker-application.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { commitmentDraftsFolder } from '#features/onboarding/data/commitment-video-draft-store.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseBank,
  chooseFromAlbum,
  fillReceivingAccount,
  openApplication,
  paper,
  recordCommitment,
  submitApplication,
  takeSelfie,
  uploadPapers,
} from './onboarding-steps.ts';
import { confirm, goOnToChat, holdUp, playPhone, press, signIn, tabs } from './steps.ts';

const applicant = people[3];

const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
/** The phone ends the app, and the person comes back to where they were. */
async function comeBackAfterKill(page: Page) {
  await page.reload();
  await openApplication(page);
}

/** What the same person saves on another phone, by the sign-in of this one. */
async function saveElsewhere(page: Page, asked: Request, application: object) {
  const { authorization = '' } = asked.headers();
  const url = `${asked.url()}/application-draft`;
  await page.request.patch(url, { headers: { authorization }, data: application });
}

/** Nothing reaches the backend until the returned function is called. */
async function loseNetwork(page: Page) {
  const requests = '**/api/v1/**';
  await page.route(requests, (route) => route.abort('internetdisconnected'));
  return async () => {
    await page.unroute(requests);
    await page.evaluate(() => window.__host?.event('cn.kestrafe.customer/network_recovery', null));
  };
}

test('from the first tap to the workbench, with corrections, both wallets, a kill and a network that goes', async ({
  page,
  demo,
}) => {
  test.setTimeout(240_000);
  const platform = demo.use(workerApplication).actions;
  const id = accountIdOf(applicant);
  demo.control.takeOver();
  await playPhone(page, { consent: true, permissions: { camera: 'granted', microphone: 'granted' } });
  await page.goto('/');
  await signIn(page, applicant);
  await openApplication(page);

  await test.step('a form keeps what couldn’t be saved, and begins anew when it was left', async () => {
    const name = page.getByRole('textbox', { name: '昵称' });
    const introduction = page.getByRole('textbox', { name: '介绍' });
    await press(page, /^基本信息/);
    await name.fill('小陆');
    await page.getByRole('textbox', { name: '从业经验' }).fill('3');
    const findNetwork = await loseNetwork(page);
    const asking = page.waitForRequest('**/worker/profile');
    await press(page, '保存基本信息');
    await expect(page.getByTestId('toast')).toContainText('请检查网络后重试');
    await expect(name).toHaveValue('小陆');
    await page.goBack();
    await findNetwork();
    await saveElsewhere(page, await asking, { displayName: '陆师傅', yearsExperience: 6, introduction: '' });
    await press(page, /^基本信息/);
    await expect(name).toHaveValue('陆师傅');
    await introduction.fill('三年推拿经验，擅长肩颈。');
    demo.control.disturb('PATCH /worker/profile/application-draft', { delayMs: 1000 });
    await press(page, '保存基本信息');
    // Whoever leaves meanwhile has it saved all the same.
    await page.goBack();
    await press(page, /^基本信息/);
    await expect(introduction).toHaveValue('三年推拿经验，擅长肩颈。');
    await press(page, '保存基本信息');
    await expect(title(page, '证件信息')).toBeVisible();
  });

  await test.step('a photo that was refused or couldn’t be sent is told of, also on the page before, and can be taken again', async () => {
    await uploadPapers(page, ['ID_CARD_FRONT', 'ID_CARD_BACK', 'BUSINESS_LICENSE']);
    const upload = 'POST /worker/profile/certification-documents/*';
    demo.control.disturb(upload, {
      delayMs: 1000,
      refuse: { status: 422, code: 'BLURRED', message: '照片模糊，请重新拍摄' },
    });
    await chooseFromAlbum(page, 'HEALTH_CERTIFICATE');
    await expect.poll(() => demo.control.requests(upload).length).toBe(4);
    await page.goBack();
    await expect(page.getByTestId('toast')).toContainText('证件照片可能未上传，请返回查看');

    await press(page, /^证件信息，3\/5/);
    const findNetwork = await loseNetwork(page);
    await chooseFromAlbum(page, 'HEALTH_CERTIFICATE');
    await expect(page.getByTestId('toast')).toContainText('照片可能未上传，请检查网络后重试');
    await expect(paper(page, 'HEALTH_CERTIFICATE')).toContainText('待上传');
    await findNetwork();
    await uploadPapers(page, ['HEALTH_CERTIFICATE']);
    await takeSelfie(page);
    await press(page, '下一步：填写收款银行账号信息');
  });

  await test.step('the receiving account', async () => {
    await fillReceivingAccount(page, applicant);
    await press(page, '保存收款银行账号信息');
    await expect(page.getByRole('alert').getByText('请选择银行')).toBeInViewport();
    demo.control.disturb('PATCH /worker/profile/receiving-draft', { delayMs: 1000 });
    await chooseBank(page);
    // Opened again while it is being saved, it shows what was saved.
    await page.goBack();
    await press(page, /^收款银行账号信息/);
    await expect(page.getByRole('textbox', { name: '银行卡号' })).toHaveValue('6222 0212 3456 7890 1');
    await page.goBack();
  });

  await test.step('a reviewer wants a better photo', async () => {
    await submitApplication(page, '提交审核');
    platform.requestCorrection(id);
    await expect(page.getByText('看不清有效期')).toBeVisible();
    await press(page, /^证件信息，需修改/);
    await paper(page, 'HEALTH_CERTIFICATE').getByRole('button', { name: '移除材料' }).click();
    await confirm(page, '移除材料');
    await chooseFromAlbum(page, 'HEALTH_CERTIFICATE');
    await expect(paper(page, 'HEALTH_CERTIFICATE')).toContainText('已上传');
    await page.goBack();
    await submitApplication(page, '重新提交审核');
  });

  await test.step('the page follows the bank and both wallets without a touch', async () => {
    platform.approve(id);
    await expect(page.getByText('收款账户正在开通')).toBeVisible();
    platform.openAccounts(id);
    await press(page, '生成微信认证码');
    const code = page.getByTestId('wechatConfirmationQrCode').locator('img');
    for (const step of ['微信开户意愿确认', '经营者身份与开户意愿确认', '核实收款商户号']) {
      await expect(title(page, step)).toBeVisible();
      await expect(code).not.toHaveJSProperty('naturalWidth', 0);
      platform.scanWechat(id);
    }
    await press(page, '开通支付宝商户收款');
    await press(page, '刷新开通状态');
    await expect(page.getByTestId('alipayConfirmationQrCode').locator('img')).not.toHaveJSProperty(
      'naturalWidth',
      0,
    );
    platform.scanAlipay(id);
    await expect(page.getByText('最后一步：录制安全承诺')).toBeVisible();
  });

  await test.step('a video that was confirmed is recorded once, although the network goes and the app is killed', async () => {
    await recordCommitment(page);
    const findNetwork = await loseNetwork(page);
    await press(page, '确认并提交');
    await expect(page.getByText('视频还没有传完')).toBeVisible();
    await findNetwork();
    await comeBackAfterKill(page);
    await page.getByRole('checkbox').check();
    await press(page, '重新上传');
    await expect(page.getByText('等待平台审核')).toBeVisible();
  });

  platform.approveVideo(id);
  await press(page, '进入技师工作台');
  await expect(title(page, '接单位置')).toBeVisible();
  await expect(tabs(page)).toContainText('工作台');
});

test('a large video goes on where the network has left it', async ({ page, demo }) => {
  const platform = demo.use(workerApplication).actions;
  const id = accountIdOf(applicant);
  demo.control.takeOver();
  platform.approve(id);
  platform.openAccounts(id);
  for (const _ of ['the first code', 'contact', 'owner', 'merchant']) platform.scanWechat(id);
  platform.scanAlipay(id);
  await playPhone(page, { consent: true });
  await page.goto('/');
  await signIn(page, applicant);
  await openApplication(page);

  // A recording of this size takes a minute, so it lies there from an earlier start.
  const folder = await commitmentDraftsFolder(`${demo.url}/api/v1`, id);
  const digest = await textDigest(await page.getByTestId('commitmentStatement').innerText());
  const path = `files/${folder}/000000000001_60_${crypto.randomUUID()}_${digest}.mp4`;
  await page.evaluate(async (path) => {
    let folder = await navigator.storage.getDirectory();
    const names = path.split('/');
    const name = names.pop() as string;
    for (const each of names) folder = await folder.getDirectoryHandle(each, { create: true });
    const writer = await (await folder.getFileHandle(name, { create: true })).createWritable();
    await writer.write(new Uint8Array(12_000_000).fill(7));
    await writer.close();
  }, path);
  await comeBackAfterKill(page);

  const parts = 'POST /worker/profile/commitment-video/uploads/*/parts/*';
  demo.control.disturb(parts, {});
  for (const _ of ['first', 'second', 'last']) demo.control.disturb(parts, { lose: 'request' });
  await page.getByRole('checkbox').check();
  await press(page, '重新上传');
  await expect(page.getByText('已上传 43%')).toBeVisible();
  // Whoever goes back meanwhile, or on to a chat, hears of it, too.
  const elsewhere = '承诺视频可能未提交，请返回查看';
  await page.goBack();
  await expect(page.getByTestId('toast')).toHaveText(elsewhere);
  await expect(page.getByTestId('toast')).toHaveCount(0);
  await openApplication(page);
  await page.getByRole('checkbox').check();
  const refuse = await holdUp(page, parts, { status: 422, code: 'DAMAGED', message: '视频已损坏' });
  await press(page, '重新上传');
  await goOnToChat(page, demo, applicant);
  await refuse();
  await expect(page.getByTestId('toast')).toHaveText(elsewhere);
  await page.goBack();
  await press(page, '重新上传');
  await expect(page.getByText('等待平台审核')).toBeVisible();
  const sent = demo.control.requests(parts).map((request) => request.path.at(-1));
  expect(sent).toEqual(['1', '2', '2', '2', '2', '3']);
  await expect
    .poll(() => platform.diagnostics().map((event) => (event as { code: string }).code))
    .toEqual(['UPLOAD_NETWORK_FAILED', 'UPLOAD_SERVER_FAILED', 'SUBMITTED']);
});
