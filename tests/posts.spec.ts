import type { Page } from '@playwright/test';
import { sessions } from '#demo/areas/sessions.ts';
import { socialContent } from '#demo/areas/social-content.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { inHangzhou, openTab, playPhone, signIn } from './steps.ts';

const [customer] = people;

test.beforeEach(({ demo }) => demo.control.takeOver());

async function start(page: Page, person: { phone: string }) {
  await playPhone(page, inHangzhou);
  await page.goto('/');
  await signIn(page, person);
}

/** Chooses what can be done with a post. */
async function act(page: Page, postId: string, name: RegExp) {
  const row = page.getByTestId(`customerFeedActions_${postId}`);
  await row.getByRole('button', { name: '展开互动操作' }).click();
  await expect(row.getByRole('button', { name }).locator('..')).toHaveCSS('transform', 'none');
  await row.getByRole('button', { name }).click();
}

test('customers like, comment and report in the feed, once they have a phone number', async ({
  page,
  demo,
}) => {
  await start(page, customer);
  Object.assign(demo.use(sessions).accountNamed(accountIdOf(customer)) ?? {}, { phone: undefined });
  await openTab(page, '发现');
  const engagement = page.getByTestId('customerFeedEngagement_post-1');
  await expect(engagement).toContainText('+33');

  await act(page, 'post-1', /^点赞/);
  await expect(engagement).toContainText('+34');

  await act(page, 'post-1', /^评论/);
  await page.getByRole('dialog').getByRole('button', { name: '去绑定' }).click();
  await page.getByTestId('bindPhoneField').fill('13900000001');
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByRole('button', { name: /^\d+s 后重发$/ })).toBeDisabled();
  await page.getByTestId('newPhoneCodeField').fill(smsCode);
  await page.getByRole('button', { name: '验证并绑定' }).click();

  await page.getByTestId('customerPostCommentInput').fill(' 路上小心 ');
  await page.getByTestId('customerPostCommentSend').click();
  await expect(page.getByText('评论已提交，等待人工审核')).toBeVisible();
  await expect(engagement).toContainText('林晓棠：路上小心（审核中）');

  // Others read it once the platform has.
  demo.use(socialContent).actions.approveComments();
  await engagement.getByRole('button', { name: '查看全部 4 条评论' }).click();
  const sheet = page.getByTestId('postCommentsSheet');
  await expect(sheet).toContainText('路上小心');
  await expect(sheet).not.toContainText('审核中');
  await sheet.getByText('路上小心').click({ button: 'right' });
  await page.getByRole('button', { name: '删除评论' }).click();
  await expect(page.getByText('评论已删除')).toBeVisible();
  await expect(sheet).not.toContainText('路上小心');
  await page.goBack();
  await expect(engagement).not.toContainText('路上小心');

  await act(page, 'post-1', /^举报/);
  await page.getByRole('button', { name: '广告诈骗' }).click();
  await expect(page.getByText('举报已提交')).toBeVisible();
  const [report] = demo.control.requests('POST /customer/reports');
  expect(report?.status).toBe(200);
});
