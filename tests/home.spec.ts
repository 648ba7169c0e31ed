import type { Page } from '@playwright/test';
import { shopWindow } from '#demo/areas/shop-window.ts';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import { playPhone, signIn } from './steps.ts';

const [customer] = people;

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('who keeps the place to themselves chooses one by hand, finds the home filled and books', async ({
  page,
  open,
}) => {
  await playPhone(page, { consent: true, whenAsked: { location: 'denied' } });
  await open();
  await signIn(page, customer);
  await expect(page.getByText('选择服务地址')).toBeVisible();
  await press(page, '选择地址');
  await page.locator('[data-route="pickAddress"] [data-testid^=addressCard_]').first().click();

  await expect(page.locator('[data-testid^=homeWorkerTile_]')).toHaveCount(3);
  await expect(page.getByTestId('homeCurrentLocationButton')).not.toHaveText('选择位置');
  await page.getByTestId('homeMoreServices').click();
  await page.getByTestId('serviceCatalogAction_head').click();
  await expect(page.locator('[data-route="booking"]').getByText('头部舒压')).toBeVisible();
});

test('three banners go round without an end, and a tap opens the service of the one in view', async ({
  page,
  open,
  demo,
}) => {
  demo.use(shopWindow).actions.showBanners(3);
  await playPhone(page, { consent: true });
  await open();
  await signIn(page, customer);
  const banner = page.getByTestId('homeBannerPageView').locator(':not([inert]) > button');
  const hand = await Hand.on(page);
  await expect(banner).toHaveAccessibleName(/^技师上门/);
  await hand.drag({ x: 80, y: 150 }, { x: 200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^今晚早点睡/);
  await hand.drag({ x: 280, y: 150 }, { x: -200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^技师上门/);
  await hand.drag({ x: 280, y: 150 }, { x: -200, y: 0 });
  await expect(banner).toHaveAccessibleName(/^给肩膀放个假/);
  await banner.tap();
  await expect(page.locator('[data-route="booking"]').getByText('肩颈舒缓')).toBeVisible();
});
