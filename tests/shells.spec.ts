/*
 * Checks which side of the app and which tabs a person gets when a feature, an approval, the
 * backend or the account changes beneath them. Before each test the phone is set up and the app
 * opened, and the tests then sign in themselves. The changes are mostly made in the demo backend
 * while the page stays open, so the app has to notice them without being told by the test.
 */
import type { Page } from '@playwright/test';
import { clientFeatures } from '#demo/areas/client-features.ts';
import { workerProfiles } from '#demo/areas/worker-profiles.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import { goToWork, openSettings, openTab, playPhone, signIn, signOut, tabs } from './steps.ts';

const [customer, , technician] = people;

const home = (page: Page) => page.getByTestId('homeAppBarSearch');
const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

test.beforeEach(async ({ page, open }) => {
  await playPhone(page, { consent: true });
  await open();
});

test('a tab goes from under the person when it is switched off, and comes back', async ({
  page,
  open,
  demo,
}) => {
  const { actions } = demo.use(clientFeatures);
  await open();
  await signIn(page, customer);
  await openTab(page, '发现');
  await expect(title(page, '发现')).toBeVisible();

  actions.switch('posts', false);
  await expect(home(page)).toBeVisible();
  // A list of texts also fixes the number and order of the buttons, so four entries prove that 发现
  // is gone. The pattern for 消息 allows other text in front of the name.
  await expect(tabs(page).getByRole('button')).toHaveText(['首页', '技师', /消息$/, '我的']);

  actions.switch('posts', true);
  await expect(tabs(page).getByRole('button')).toHaveText(['首页', '技师', '发现', /消息$/, '我的']);
  // The tab comes back, but the person is left where they were sent and not moved a second time.
  await expect(home(page)).toBeVisible();
});

test('a page without a bar makes room for the whole animation below the clock when it is pulled down', async ({
  page,
  open,
}) => {
  await playPhone(page, { consent: true, safeArea: { top: 40, bottom: 24 } });
  await open();
  await signIn(page, customer);
  await openTab(page, '我的');
  const head = page.getByTestId('customerProfileHeaderSurface');
  await expect(head).toBeInViewport();
  const hand = await Hand.on(page);
  await hand.down({ x: 180, y: 300 });
  await hand.move({ x: 2, y: 200 });
  const animation = await page.getByTestId('corvaneRefreshAnimation').boundingBox();
  expect(animation?.y).toBeGreaterThanOrEqual(40);
  // With the animation at 40, just below the safe area, the head has to start at 120 or lower. The
  // finger stays down until both boxes are measured, since the room is only promised during the
  // pull.
  expect((await head.boundingBox())?.y).toBeGreaterThanOrEqual((animation?.y ?? 0) + 80);
  await hand.up();
});

test('a technician whose approval is withdrawn loses the workspace and can go back to booking', async ({
  page,
  demo,
}) => {
  await signIn(page, technician);
  await openTab(page, '我的');
  await page.getByRole('button', { name: '技师工作台' }).click();
  await openTab(page, '订单');

  demo.use(workerProfiles).actions.withdrawApproval(accountIdOf(technician));
  await expect(title(page, '商家入驻')).toBeVisible();
  await expect(tabs(page)).toBeHidden();

  await page.getByTestId('workerOnboardingSwitchModeButton').click();
  await expect(home(page)).toBeVisible();
  await openTab(page, '我的');
  await expect(page.getByText('常用工具')).toBeVisible();
  await expect(page.getByRole('button', { name: '技师工作台' })).toBeHidden();
});

test('a technician can book while the technicians’ side can’t be reached', async ({ page, demo }) => {
  await signIn(page, technician);
  await openTab(page, '我的');
  await page.getByRole('button', { name: '技师工作台' }).click();
  await expect(title(page, '接单位置')).toBeVisible();
  const refuse = { status: 503, code: 'UNAVAILABLE', message: '服务繁忙，请稍后重试' } as const;
  // Twenty refusals are laid in, so that repeated requests for the profile fail as well and not
  // just the first after the reload.
  for (let tries = 0; tries < 20; tries += 1) demo.control.disturb('GET /worker/profile', { refuse });
  await page.reload();
  await expect(title(page, '暂时无法连接服务')).toBeVisible();
  await page.getByRole('button', { name: '切换用户模式' }).click();
  await expect(home(page)).toBeVisible();
});

test('whoever signs in next finds nothing of the one before, who finds their role again', async ({
  page,
}) => {
  await signIn(page, technician);
  await goToWork(page);
  await openTab(page, '我的');
  await expect(title(page, technician.name)).toBeVisible();

  // The phone is slow to forget what was theirs, and the person walks on meanwhile.
  const pictures = await page.evaluateHandle(() => {
    let release = () => {};
    // A promise runs its function at once, so `release` is already the real resolver when it is
    // returned below.
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    // The original is bound to `caches`, because the browser's method fails when called without
    // its owner.
    const remove = caches.delete.bind(caches);
    caches.delete = async (name) => {
      // Deleting a cache hangs here until the test calls `release`, which holds open the moment
      // between signing out and having forgotten everything.
      await released;
      return remove(name);
    };
    return { release };
  });
  await signOut(page);
  await openSettings(page);
  await page.getByRole('button', { name: '协议与隐私' }).click();
  await page.getByRole('button', { name: '用户协议' }).click();
  await page
    .frameLocator('iframe[title="用户协议"]')
    .getByRole('link', { name: '《隐私政策》' })
    .first()
    .click();
  await expect(title(page, '隐私政策')).toBeVisible();
  // Only now may the caches go. The login page has to appear although the person has meanwhile
  // walked on to another page.
  await pictures.evaluate(({ release }) => release());
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();

  await signIn(page, customer);
  await expect(home(page)).toBeVisible();
  await openTab(page, '我的');
  await expect(page.getByText(technician.name)).toHaveCount(0);

  // The promise stays resolved, so this second sign-out isn't held up even if the replaced
  // `caches.delete` is still in place.
  await signOut(page);
  await signIn(page, technician);
  await expect(title(page, '接单位置')).toBeVisible();
  // Loading anew shows that the role comes from what is stored and not just from the running page.
  await page.reload();
  await expect(title(page, '接单位置')).toBeVisible();
});
