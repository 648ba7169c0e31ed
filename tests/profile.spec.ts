/*
 * These browser tests drive the account side of the app against a demo backend: profile, phone
 * number, password, closing the account, blocking, permissions and the entries under 我的. Each test
 * begins with start, which sets up the played phone, loads the page and signs in one of the demo
 * people. From there the page acts as the user, while demo.control delays or refuses requests and
 * moves time on. Several tests leave a page before its answer arrives and expect the outcome to be
 * told on the page underneath.
 */
import type { Page } from '@playwright/test';
import { accountProfile } from '#demo/areas/account-profile.ts';
import { demoPassword } from '#demo/areas/sessions.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseFiles,
  confirm,
  goToWork,
  inHangzhou,
  openSettings,
  openTab,
  playPhone,
  press,
  signIn,
  tabs,
} from './steps.ts';

/**
 * People are picked by position, so reordering the demo list changes who these tests sign in.
 */
const [customer, , technician, applicant] = people;

/** Nobody can type a code before it was sent. */
async function askForCode(page: Page) {
  await press(page, '获取验证码');
  // The countdown replaces the button's text, so waiting for it keeps the caller from filling in a
  // code too early. The pattern takes any number of seconds, because the count may have moved on
  // before the check.
  await expect(page.getByRole('button', { name: /^\d+s 后重发$/ })).toBeDisabled();
}

async function start(page: Page, person: { phone: string }) {
  // The phone has to be in place before goto, so that the page finds it from its first load.
  await playPhone(page, inHangzhou);
  await page.goto('/');
  await signIn(page, person);
}

async function openSecurity(page: Page) {
  await openSettings(page);
  await page.getByRole('button', { name: '账号与安全' }).click();
}

async function choosePicture(page: Page) {
  await press(page, '更换头像');
  await chooseFiles(page, '从相册选择', 'src/assets/branding/corvane-share-icon.png');
  await page.getByTestId('imageCropConfirm').click();
  // Waits for the cropper to close, not for the upload to be answered. A delayed upload is
  // therefore still under way on return, and the caller decides whether to stay or leave.
  await expect(page.getByTestId('imageCropConfirm')).toBeHidden();
}

test('a new name and picture show once they were reviewed', async ({ page, demo }) => {
  await start(page, customer);
  await openTab(page, '我的');
  await page.getByTestId('customerProfileNameEntry').click();
  await expect(page.getByTestId('saveProfileButton')).toBeDisabled();

  const refusal = { status: 400, code: 'PICTURE_REFUSED', message: '图片不可用' } as const;
  // The refusal comes a second late, which leaves time to go back first. The failure must then be
  // told outside the form. One disturbance is spent on one request, so the same upload goes
  // through further down.
  demo.control.disturb('POST /account/profile/avatar', { delayMs: 1_000, refuse: refusal });
  await choosePicture(page);
  await page.goBack();
  await expect(page.getByText('新头像可能未提交，请返回查看')).toBeVisible();

  await page.getByTestId('customerProfileNameEntry').click();
  await choosePicture(page);
  await expect(page.getByText('头像审核中')).toBeVisible();

  const newName = page.getByTestId('profileDisplayNameField');
  await newName.fill('晓');
  demo.control.disturb('PATCH /account/profile', {
    delayMs: 1_000,
    refuse: { status: 400, code: 'NAME_REFUSED', message: '昵称不可用' },
  });
  await page.getByTestId('saveProfileButton').click();
  await page.goBack();
  await expect(page.getByText('个人资料可能未保存，请返回查看')).toBeVisible();

  await page.getByTestId('customerProfileNameEntry').click();
  // After the refusal the form starts from the stored name again, not from the refused 晓.
  await expect(newName).toHaveValue(customer.name);
  // The spaces must be trimmed, and the family emoji is one visible character made of several
  // joined code points. Counted that way the name has 2 + 1 + 3 = 6 characters.
  await newName.fill('  晓棠👨‍👩‍👧爱泡脚 ');
  await page.getByRole('button', { name: /^性别/ }).click();
  await press(page, '确认');
  await page.getByTestId('saveProfileButton').click();
  await expect(page.getByText('资料已保存，新昵称审核通过后生效')).toBeVisible();
  const name = page.getByTestId('customerProfileDisplayName');
  // Saving does not change the shown name yet; it waits for the approval below.
  await expect(name).toHaveText(customer.name);

  await page.getByTestId('customerProfileNameEntry').click();
  await expect(page.getByText('昵称审核中：晓棠👨‍👩‍👧爱泡脚')).toBeVisible();
  // While a review is pending, neither value can be replaced: the name field is locked, and
  // pressing the picture button brings a notice instead of a choice of files.
  await expect(newName).not.toBeEditable();
  await press(page, '更换头像');
  await expect(page.getByText('新头像正在审核中，请等待审核结果')).toBeVisible();

  await page.goBack();
  // One approval settles both the name and the picture. It is given while the form is closed, and
  // opening the form again shows the result.
  demo.use(accountProfile).actions.approve(accountIdOf(customer));
  await page.getByTestId('customerProfileNameEntry').click();
  await expect(page.getByText('昵称审核已通过')).toBeVisible();
  await page.goBack();
  // Five visible characters stay before the ellipsis: 晓, 棠, the family, 爱 and 泡. Cutting by code
  // units could split the emoji.
  await expect(name).toHaveText('晓棠👨‍👩‍👧爱泡…');
  await expect(page.getByTestId('customerProfileAvatar').locator('img[src*="/avatars/"]')).toBeVisible();
});

test('another phone number takes a code for the old one and a code for the new one', async ({
  page,
  demo,
}) => {
  const newPhone = '13911112222';
  await start(page, customer);
  await openSecurity(page);
  await page.getByTestId('profileAccountBindingsEntry').click();
  await page.getByTestId('profilePhoneBindingEntry').click();

  // Runs the flow from its first step up to the last button, which the caller presses. A failed
  // change leads back to the first step, so both codes are needed again in each round.
  const proveOldNumber = async () => {
    await askForCode(page);
    await page.getByTestId('currentPhoneCodeField').fill(smsCode);
    await press(page, '验证并继续');
    // The number is typed with its country prefix, yet must end up bound as 13911112222, shown at
    // the end as 139****2222.
    await page.getByTestId('bindPhoneField').fill(`+86 ${newPhone}`);
    await askForCode(page);
    await page.getByTestId('newPhoneCodeField').fill(smsCode);
  };
  await proveOldNumber();
  // Eleven minutes, 660,000 ms, pass at once between the proof and its use. The proof has expired
  // by then, so the form returns to an empty code field for the old number.
  demo.control.passTime(11 * 60_000);
  await press(page, '确认换绑');
  await expect(page.getByText('验证已过期，请重新验证当前手机号')).toBeVisible();
  await expect(page.getByTestId('currentPhoneCodeField')).toHaveValue('');

  await proveOldNumber();
  demo.control.disturb('POST /account/phone/change', {
    delayMs: 1_000,
    refuse: { status: 409, code: 'PHONE_TAKEN', message: '该手机号已被其他账号使用' },
  });
  await press(page, '确认换绑');
  await page.goBack();
  await expect(page.getByText('手机号可能未绑定，请返回查看')).toBeVisible();

  await page.getByTestId('profilePhoneBindingEntry').click();
  await proveOldNumber();
  await press(page, '确认换绑');
  await expect(page.getByText('手机号换绑成功')).toBeVisible();
  await expect(page.getByTestId('profilePhoneBindingEntry')).toContainText('139****2222');
});

test('a new password signs the person out, and lets them in again', async ({ page, demo }) => {
  const newPassword = 'anders2028';
  await start(page, customer);
  await openSecurity(page);
  await page.getByTestId('accountSecurityPassword').click();
  // The delay lets the new password be typed while the code is still being sent; the late answer
  // must not take the focus away. A plain press is used because askForCode would wait for the
  // countdown first.
  demo.control.disturb('POST /account/password/send-code', { delayMs: 1_000 });
  await press(page, '获取验证码');
  await page.getByTestId('changePasswordNewField').fill(newPassword);
  await expect(page.getByText('验证码已发送')).toBeVisible();
  await expect(page.getByTestId('changePasswordNewField')).toBeFocused();
  await page.getByTestId('changePasswordCodeField').fill('000000');
  // Both the code and the confirmation are wrong here. The mismatch is reported first, and the
  // code is complained about once the two passwords agree.
  await page.getByTestId('changePasswordConfirmationField').fill(`${newPassword}!`);
  await press(page, '确认修改');
  await expect(page.getByText('两次输入的密码不一致')).toBeVisible();
  await page.getByTestId('changePasswordConfirmationField').fill(newPassword);
  await press(page, '确认修改');
  await expect(page.getByText('验证码错误，请重新输入')).toBeVisible();
  await page.getByTestId('changePasswordCodeField').fill('111111');
  // This disturbance only delays. The failure reported after going back is the demo's own answer
  // to the code 111111.
  demo.control.disturb('POST /account/password/change', { delayMs: 1_000 });
  await press(page, '确认修改');
  await page.goBack();
  await expect(page.getByText('登录密码可能未修改，请返回重试')).toBeVisible();

  await page.getByTestId('accountSecurityPassword').click();
  await page.getByTestId('changePasswordCodeField').fill(smsCode);
  await page.getByTestId('changePasswordNewField').fill(newPassword);
  await page.getByTestId('changePasswordConfirmationField').fill(newPassword);
  await press(page, '确认修改');
  await expect(page.getByText('登录密码已更新，请重新登录')).toBeVisible();

  await press(page, '密码登录');
  await page.getByPlaceholder('手机号').fill(customer.phone);
  // The old password has to fail before the new one is tried, or the test would not show that it
  // was replaced. The second attempt needs no 同意并登录, as consent was given in the first.
  await page.getByPlaceholder('密码').fill(demoPassword);
  await press(page, '登录');
  await press(page, '同意并登录');
  await expect(page.getByText('手机号或密码错误')).toBeVisible();
  await page.getByPlaceholder('密码').fill(newPassword);
  await press(page, '登录');
  await expect(tabs(page)).toBeVisible();
});

test('an account is closed also for whoever leaves the page meanwhile, and signing in takes that back', async ({
  page,
  demo,
}) => {
  await start(page, applicant);
  const apply = async () => {
    await openSecurity(page);
    await page.getByTestId('accountSecurityCancellation').click();
    await expect(page.getByText('当前已满足账号注销条件')).toBeVisible();
    await press(page, '申请注销账号');
    await confirm(page, '确认注销');
  };
  await apply();
  await expect(page.getByText('注销申请已提交')).toBeVisible();
  await press(page, '我知道了');
  await expect(page.getByText('注销申请处理中')).toBeVisible();

  // Signing in withdraws the closing, which is why apply can find the conditions met a second
  // time.
  await signIn(page, applicant);
  // The request stays open for 1.5 seconds, enough to see the dialog close and leave the page. The
  // sign-out must still follow when the answer arrives.
  demo.control.disturb('POST /account/cancellation/request', { delayMs: 1_500 });
  await apply();
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.goBack();
  await expect(page.getByText('注销申请处理中')).toBeVisible();
  await signIn(page, applicant);
  // Loading the page anew shows that the renewed session lasts.
  await page.reload();
  await expect(tabs(page)).toBeVisible();
});

test('open orders keep an account from being closed', async ({ page }) => {
  // The demo customer already has an unfinished order, so closing is tested with the applicant
  // instead.
  await start(page, customer);
  await openSecurity(page);
  await page.getByTestId('accountSecurityCancellation').click();
  await expect(page.getByText('有未完成的订单')).toBeVisible();
  await expect(page.getByRole('button', { name: '申请注销账号' })).toBeDisabled();
});

test('who was blocked is offered no more, and stands on the black list until they are taken off', async ({
  page,
}) => {
  await start(page, customer);
  const offered = page.getByTestId(/^homeWorkerTile_/);
  // The name is read from the first tile, so the test depends on no particular technician.
  const name = (await offered.getByRole('heading').first().textContent()) ?? '';
  await openTab(page, '技师');
  const card = page.getByTestId(/^workerCard_/).filter({ hasText: name });
  await card.getByRole('button', { name }).click();
  await page.getByTestId('workerDetailMoreButton').click();
  await page.getByRole('menuitem', { name: '拉黑' }).click();
  await confirm(page, '确认拉黑');
  await expect(page.getByText('已拉黑该技师')).toBeVisible();
  await page.goBack();
  // A list that is still loading would also hold no card of that name, so another card must be
  // visible before the count of zero means anything.
  await expect(page.getByTestId(/^workerCard_/).first()).toBeVisible();
  await expect(card).toHaveCount(0);
  await openTab(page, '首页');
  // Three tiles must still be offered, so the missing name cannot come from an empty home page.
  await expect(offered).toHaveCount(3);
  await expect(offered.filter({ hasText: name })).toHaveCount(0);

  await openSettings(page);
  await page.getByRole('button', { name: '黑名单' }).click();
  await page.getByRole('button', { name: `将${name}移出黑名单` }).click();
  await confirm(page, '确认移除');
  await expect(page.getByText('暂无拉黑账号')).toBeVisible();
});

test('a permission that was refused is given in the system’s settings', async ({ page }) => {
  await start(page, customer);
  // This sets the answer to a future question, not the present state: the row reads 未设置 until the
  // first click asks. After the refusal, the second click leads to the system's settings.
  await page.evaluate(() => window.__host?.set({ whenAsked: { camera: 'denied' } }));
  await openSettings(page);
  await page.getByRole('button', { name: '系统权限' }).click();
  const camera = page.getByTestId('systemPermission_camera');
  await expect(camera).toContainText('未设置');
  await camera.click();
  await expect(camera).toContainText('未允许');

  await camera.click();
  await expect
    .poll(() =>
      page.evaluate(() => window.__host?.calls('cn.kestrafe.customer/platform', 'openSettings').length),
    )
    .toBe(1);
  // Plays the trip to the settings and back: the app pauses, the permission changes, and resuming
  // makes the page read the states again.
  await page.evaluate(() => {
    window.__host?.set({ lifecycle: 'paused' });
    window.__host?.set({ permissions: { camera: 'granted' }, locationService: false, lifecycle: 'resumed' });
  });
  await expect(camera).toContainText('已允许');
  await expect(page.getByTestId('systemPermission_location')).toContainText('定位未开启');
});

test('every entry under 我的 leads somewhere, for customers and technicians alike', async ({ page }) => {
  await start(page, technician);
  const routes = page.locator('[data-route]');
  const visitAll = async (title: string) => {
    // The card is found two elements above its heading, so a change in the nesting of the markup
    // breaks this step.
    const card = routes.first().getByRole('heading', { name: title }).locator('xpath=../..');
    await expect(card).toBeVisible();
    const entries = await card.getByRole('button').all();
    // all() does not wait and may return nothing, in which case the loop would pass without a
    // single click.
    expect(entries.length).toBeGreaterThan(2);
    for (const entry of entries) {
      await entry.click();
      // An opened page lies on top of the tab as a second route, and going back must leave one.
      // Otherwise the next entry would be looked for under the wrong page.
      await expect(routes).toHaveCount(2);
      await expect(routes.last().getByRole('heading').first()).toBeVisible();
      await expect(routes.last().getByText('敬请期待')).toHaveCount(0);
      await page.goBack();
      await expect(routes).toHaveCount(1);
    }
  };
  await openTab(page, '我的');
  await visitAll('我的订单');
  await visitAll('常用工具');
  // The same technician switches to the working role, where 我的 shows other cards.
  await goToWork(page);
  await openTab(page, '我的');
  await visitAll('订单管理');
  await visitAll('常用功能');

  await choosePicture(page);
  await expect(page.getByText('新头像审核中')).toBeVisible();
});
