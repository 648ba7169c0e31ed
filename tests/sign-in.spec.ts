/*
 * Follows a person through each way of signing in, by SIM card, text message, password and WeChat,
 * and through losing the session by expiry, by their own choice or from elsewhere. The phone has
 * given its privacy consent before each test, but the app is opened by the test itself, so that
 * clocks and failures can be set up first. Refusals come from the demo backend, failures of the
 * carrier from the page's host, and a missing network from blocked requests or an offline browser.
 */
import type { Page } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { demoPassword, sessions } from '#demo/areas/sessions.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { expect, test, withMotion } from './fixtures.ts';
import { openSettings, openTab, playPhone, press, signIn, signOut, tabs } from './steps.ts';

const [person, somebodyElse, technician] = people;
const { phone } = person;

test.beforeEach(({ page }) => playPhone(page, { consent: true }));

const loginPage = (page: Page) => page.getByRole('button', { name: '手机号一键登录' });

async function expectSignedIn(page: Page) {
  await expect(tabs(page)).toBeVisible();
}

/**
 * The second press agrees to the terms, which are asked for at the first sign-in on a phone. This
 * therefore suits only a phone where nobody has agreed yet.
 */
async function signInWithSimCard(page: Page) {
  await press(page, '手机号一键登录');
  await press(page, '同意并登录');
  await expectSignedIn(page);
}

/**
 * Only calls to the API fail, so the page itself can still be loaded anew, which a browser that is
 * wholly offline might not manage.
 */
const cutNetwork = (page: Page) => page.route('**/api/v1/**', (route) => route.abort('internetdisconnected'));
/**
 * The pattern has to be the same as in `cutNetwork`, since a route is taken away by the pattern it
 * was added with.
 */
const mendNetwork = (page: Page) => page.unroute('**/api/v1/**');

test('a text message lets a person in, though not with a wrong or an old code', async ({
  demo,
  page,
  open,
}) => {
  // The clock has to be replaced before the app opens, or the app's timers would run on the real
  // one and couldn't be fast-forwarded.
  await page.clock.install();
  await open();
  await press(page, '短信登录');
  await press(page, '获取验证码');
  await expect(page.getByText('请输入正确的手机号码')).toBeVisible();

  await page.getByPlaceholder('请输入手机号').fill(phone);
  await press(page, '获取验证码');
  await press(page, '同意并登录');
  await expect(page.getByText('验证码已发送')).toBeVisible();
  await expect(page.getByPlaceholder('请输入验证码')).toBeFocused();
  await press(page, '返回');
  await press(page, '短信登录');
  // Leaving the page doesn't reset the wait for another code: the button still counts down, with a
  // name such as “42s”.
  await expect(page.getByRole('button', { name: /^\d+s$/ })).toBeDisabled();

  await page.getByPlaceholder('请输入手机号').fill(phone);
  await page.getByPlaceholder('请输入验证码').fill('000000');
  await press(page, '登录');
  await expect(page.getByText('验证码错误，请重新输入')).toBeVisible();

  // Both clocks move by 300,000 ms, which is five minutes. The backend's makes the code expire,
  // and the page's lets the countdown run out, so that a new code can be asked for below.
  demo.control.passTime(300_000);
  await page.clock.fastForward(300_000);
  await page.getByPlaceholder('请输入验证码').fill(smsCode);
  await press(page, '登录');
  await expect(page.getByText('验证码已过期，请重新获取')).toBeVisible();

  // The code field still holds `smsCode` from the late attempt, and with a new request that same
  // code counts again.
  await press(page, '获取验证码');
  await press(page, '登录');
  await expectSignedIn(page);
});

test('who wants another number than that of the SIM card gets a text message', async ({ open }) => {
  const page = await open();
  // The function runs in the browser, where the test's variables don't exist, so the code is
  // handed over as an argument.
  const failCarrier = (code: string) =>
    page.evaluate(
      (code) => window.__host?.fail('cn.kestrafe.customer/one_click_login', 'getLoginToken', { code }),
      code,
    );
  await failCarrier('TIMEOUT');
  await press(page, '手机号一键登录');
  await press(page, '同意并登录');
  await expect(page.getByText('一键登录超时')).toBeVisible();
  // The terms were agreed to in the first attempt, so no question comes between the button and
  // this failure, which leads to the text message page instead of an error.
  await failCarrier('SWITCH_PHONE');
  await press(page, '手机号一键登录');
  await expect(page.getByPlaceholder('请输入验证码')).toBeVisible();
});

test('a password lets a person in, unless the account is locked', async ({ demo, open }) => {
  const page = await open();
  await press(page, '密码登录');
  // The password is right but the number isn't this person's, and the answer doesn't tell which of
  // the two was wrong.
  await page.getByPlaceholder('请输入手机号').fill('13900000000');
  await page.getByPlaceholder('请输入密码').fill(demoPassword);
  await page
    .getByText('我已阅读并同意')
    .last()
    .click({ position: { x: 40, y: 10 } });
  await press(page, '登录');
  await expect(page.getByText('手机号或密码错误')).toBeVisible();

  // This refusal is used up by one request. The next press sends the same number and password and
  // gets in.
  demo.control.disturb('POST /public/auth/password/login', {
    refuse: { status: 403, code: 'ACCOUNT_UNAVAILABLE', message: '账号已被冻结，请联系客服' },
  });
  await page.getByPlaceholder('请输入手机号').fill(phone);
  await press(page, '登录');
  await expect(page.getByRole('dialog', { name: '账号暂不可用' })).toContainText('账号已被冻结，请联系客服');
  await press(page, '我知道了');
  await press(page, '登录');
  await expectSignedIn(page);
});

test('who comes with WeChat binds a phone once', async ({ open }) => {
  const page = await open();
  await press(page, '微信登录');
  await press(page, '同意并登录');
  await page.getByPlaceholder('请输入手机号').fill(phone);
  await press(page, '获取验证码');
  await page.getByPlaceholder('请输入验证码').fill('000000');
  await press(page, '绑定手机号并进入');
  await expect(page.getByText('验证码错误，请重新输入')).toBeVisible();
  await page.getByPlaceholder('请输入验证码').fill(smsCode);
  await press(page, '绑定手机号并进入');
  await expectSignedIn(page);

  // The phone was bound above, so coming back with WeChat goes straight in, with no number or
  // code.
  await signOut(page);
  await press(page, '微信登录');
  await press(page, '同意并登录');
  await expectSignedIn(page);
});

test('a binding that took too long begins anew, and may be left out', async ({ demo, open }) => {
  // The first attempt to go on without a phone is refused as expired, and the person has to start
  // again from the login page.
  demo.control.disturb('POST /public/auth/wechat/continue', {
    refuse: { status: 400, code: 'SOCIAL_LOGIN_BINDING_TICKET_INVALID', message: '绑定已过期，请重新登录' },
  });
  const page = await open();
  await press(page, '微信登录');
  await press(page, '同意并登录');
  await press(page, '暂不绑定，先进入');
  await expect(page.getByText('绑定已过期，请重新登录')).toBeVisible();

  await press(page, '微信登录');
  await expect(page.getByRole('heading', { name: '完善账号信息' })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('group', { name: '欢迎来到澜栖汇' })).toBeFocused();
  await press(page, '微信登录');
  // A double click sends two presses at nearly the same time. The second must neither spoil the
  // sign-in nor leave an error on the screen.
  await page.getByRole('button', { name: '暂不绑定，先进入' }).dblclick();
  await expectSignedIn(page);
  // A toast goes by itself, so waiting for that would prove nothing.
  expect(await page.getByText('操作失败，请稍后重试').isVisible()).toBe(false);
});

test('without network a person stays signed in while the session lives, and gets it back later', async ({
  demo,
  open,
}) => {
  const page = await open();
  await signInWithSimCard(page);

  // The session is still valid, so what is stored on the phone is enough to open the app without
  // an answer from the backend.
  await cutNetwork(page);
  await page.reload();
  await expectSignedIn(page);

  const threeHours = 3 * 3_600_000;
  demo.control.passTime(threeHours);
  // The page's date has to move along with the backend's, here by 10,800,000 ms, or the app would
  // still take its stored session for a valid one.
  await page.clock.setSystemTime(Date.now() + threeHours);
  await page.reload();
  await expect(page.getByRole('heading', { name: '暂时无法恢复登录' })).toBeVisible();

  // Nothing was thrown away while the session couldn't be renewed, so a retry is enough and the
  // person needn't sign in again.
  await mendNetwork(page);
  await press(page, '重试恢复登录');
  await expectSignedIn(page);
});

test('signing out needs no backend, and lasts', async ({ open }) => {
  const page = await open();
  await signInWithSimCard(page);
  await cutNetwork(page);
  await signOut(page);
  await expect(loginPage(page)).toBeVisible();

  await mendNetwork(page);
  // With the network back, a session that had only been hidden would show itself again after this
  // reload.
  await page.reload();
  await expect(loginPage(page)).toBeVisible();
});

test('whoever was signed out elsewhere finds the message that wasn’t sent, and nobody else does', async ({
  demo,
  open,
}) => {
  const page = await open();
  const signInAgain = async (next: typeof person | typeof somebodyElse) => {
    await page.getByRole('dialog', { name: '登录已失效' }).getByRole('button', { name: '重新登录' }).click();
    await expect(loginPage(page)).toBeVisible();
    await signIn(page, next);
  };
  const openChat = async () => {
    await openTab(page, '消息');
    await page.getByTestId('messagesInbox').getByText(technician.name, { exact: true }).click();
  };
  const composer = page.getByTestId('chatComposerInput');
  const message = (text: string) => page.getByTestId('chatMessages').getByText(text);
  // Waits until the message shows in the chat, which says nothing about whether it was sent.
  const write = async (text: string) => {
    await composer.fill(text);
    await composer.press('Enter');
    await expect(message(text)).toBeVisible();
  };

  await signIn(page, person);
  await openChat();
  await page.context().setOffline(true);
  await write('电梯在右手边');
  await composer.fill('门禁密码是');
  // The session ends while the phone is offline, so the message can't slip out before and the app
  // only learns of it once the network is back.
  demo.use(sessions).actions.endSignIns({ phone });
  await page.context().setOffline(false);

  await signInAgain(person);
  await openChat();
  // The draft is gone, while the message that was already sent off has stayed and waits to be sent
  // again.
  await expect(composer).toHaveValue('');
  await press(page, '重新发送消息');
  const { messagesOf } = demo.use(conversations).actions;
  // A function and not a list, so that each poll reads the backend's messages afresh.
  const sent = () => messagesOf(accountIdOf(person), accountIdOf(technician)).map(({ content }) => content);
  await expect.poll(sent).toContain('电梯在右手边');
  await expect(page.getByRole('button', { name: '重新发送消息' })).toHaveCount(0);
  await expect(message('电梯在右手边')).toBeVisible();

  demo.control.disturb('POST /account/conversations/*/messages', {
    refuse: { status: 400, code: 'MESSAGE_REFUSED', message: '消息含有联系方式' },
  });
  await write('我在楼下');
  await expect(page.getByText('消息含有联系方式')).toBeVisible();
  await page.goBack();
  await openSettings(page);
  await press(page, '退出登录');
  const question = page.getByRole('dialog', { name: '退出当前账号？' });
  await expect(question).toContainText('还有没发出的消息，现在退出就会丢失。');
  // Cancelling keeps the refused message on the phone, so that it is still there when the session
  // ends below.
  await question.getByRole('button', { name: '取消' }).click();

  demo.use(sessions).actions.endSignIns({ phone });
  // Going to the background and coming back gives the app an occasion to find out that its session
  // has ended.
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  // Another person signing in is what drops the unsent message for good. Its owner later finds
  // only what the backend has.
  await signInAgain(somebodyElse);
  await signOut(page);
  await signIn(page, person);
  await openChat();
  await expect(message('电梯在右手边')).toBeVisible();
  await expect(message('我在楼下')).toHaveCount(0);
  expect(sent()).not.toContain('我在楼下');
});

test.describe('where pages move', () => {
  test.use(withMotion);

  test('whoever was signed out elsewhere is told, whatever page they were on', async ({ demo, open }) => {
    const page = await open();
    await signInWithSimCard(page);
    await openSettings(page);
    await press(page, '账号与安全');
    await page.getByTestId('accountSecurityPassword').click();
    // Waits until the page has finished moving in, so that the session ends with several pages
    // lying on top of each other.
    await expect(page.getByTestId('changePasswordNewField')).toBeInViewport();
    demo.use(sessions).actions.endSignIns({ phone });
    await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
    await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
    await page.getByRole('dialog', { name: '登录已失效' }).getByRole('button', { name: '重新登录' }).click();
    await expect(loginPage(page)).toBeVisible();
    // Counts elements instead of looking at them, so a page left lying beneath the login page
    // would fail.
    await expect(page.getByTestId('changePasswordNewField')).toHaveCount(0);
  });
});
