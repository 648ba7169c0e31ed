/*
 * Tries out everything to do with places on a lab page: keeping addresses, choosing where the
 * service takes place, sending a location, and noticing a change of city. Each test enters through
 * `enter`, which sets up the simulated phone, loads the page and signs in; position and
 * permissions are then changed through the phone's host object. Since a fix soon goes stale,
 * `locate` is called shortly before the step that needs it. The address test also compares the
 * page with what the platform has stored.
 */
import type { Page } from '@playwright/test';
import { addresses } from '#demo/areas/addresses.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { HostSceneChange } from '#platform/host/host-script.ts';
import { expect, test } from './fixtures.ts';
import { confirm, playPhone, press, signIn } from './steps.ts';

const [customer] = people;

/**
 * The phone is set up before the page loads. `scene` is spread last, so a test can override the
 * consent as well as add to it.
 */
async function enter(page: Page, scene: HostSceneChange = {}) {
  await playPhone(page, { consent: true, ...scene });
  await page.goto('/lab/places.html');
  await signIn(page, customer);
}

/** Puts the phone near 翠苑一区. A fix is of use for half a minute only. */
const locate = (page: Page) =>
  page.evaluate(() =>
    window.__host?.locate({
      coordType: 'WGS84',
      latitude: 30.2913,
      longitude: 120.1184,
      accuracy: 12,
      timestampMillis: Date.now(),
    }),
  );

test('an address is made where the person is, moved, chosen as the usual one, and deleted', async ({
  page,
  demo,
}) => {
  // A function, so that each check reads the addresses as they are at that moment.
  const mine = () => demo.use(addresses).actions.addressesOf(accountIdOf(customer));
  await enter(page);
  await press(page, '管理地址');
  await locate(page);
  await press(page, '添加新地址');
  const place = page.getByTestId('customerAddressCommunityField');
  await expect(place).toHaveValue('翠苑一区');

  await test.step('the hint of a name stands apart from the choice beside it', async () => {
    // Checks the layout at two narrow widths. A field without a box gives undefined, which fails
    // the comparison, so the poll goes on until the field is there and wider than 100 pixels.
    for (const width of [353, 360]) {
      await page.setViewportSize({ width, height: 800 });
      const name = page.getByTestId('customerAddressContactField');
      await expect.poll(async () => (await name.boundingBox())?.width).toBeGreaterThan(100);
    }
  });

  await test.step('what is missing is said', async () => {
    await press(page, '保存地址');
    await expect(page.getByText('请输入详细地址')).toBeVisible();
    await expect(page.getByText('请输入11位有效手机号')).toBeVisible();
  });
  const doorplate = page.getByTestId('customerAddressDoorplateField');
  // Leaves the place as the phone found it, and ends with the tap on save without waiting for a
  // result, so that callers can test different outcomes.
  const fillIn = async () => {
    await doorplate.fill('7 幢 302 室');
    await page.getByTestId('customerAddressContactField').fill('林晓棠');
    await page.getByRole('radio', { name: '女士' }).click();
    await page.getByTestId('customerAddressPhoneField').fill('13800000001');
    await press(page, '公司');
    await press(page, '保存地址');
  };
  await fillIn();
  const card = page.locator('[data-testid^=addressCard_]', { hasText: '翠苑一区-7 幢 302 室' });
  await expect(card).toContainText('公司');

  await test.step('a correction of what perhaps wasn’t sent leaves one alone that says the same', async () => {
    await press(page, '添加新地址');
    await expect(place).toHaveValue('翠苑一区');
    // Here the request itself is lost, so nothing was stored. The address saved before has the
    // same content, and the app must not mistake it for the lost one: the correction to 303 has to
    // make a new address and leave 302 as it was.
    demo.control.disturb('POST /customer/addresses', { lose: 'request' });
    await fillIn();
    await expect(page.getByText('暂未确认是否成功')).toBeVisible();
    await doorplate.fill('7 幢 303 室');
    await press(page, '保存地址');
    await expect(page.locator('[data-testid^=addressCard_]', { hasText: '303 室' })).toBeVisible();
    await expect(card).toHaveCount(1);
  });

  await test.step('whoever leaves while it is saved reads that it wasn’t, and before, what keeps the next one', async () => {
    await press(page, '添加新地址');
    await expect(place).toHaveValue('翠苑一区');
    // Four seconds have to cover leaving the form, opening another address and trying to save it.
    // That attempt is held off while the first is pending, and the refusal appears after it.
    demo.control.disturb('POST /customer/addresses', {
      delayMs: 4000,
      refuse: { status: 422, code: 'ADDRESS_INVALID', message: '地址无效' },
    });
    await fillIn();
    await page.goBack();
    await card.getByRole('button').first().click();
    await press(page, '保存地址');
    await expect(page.getByText('上一步操作还在处理，请稍候')).toBeVisible();
    await expect(page.getByText('地址可能未保存，请返回查看')).toBeVisible();
    await page.goBack();
  });

  await test.step('it moves to a place that is found by its name', async () => {
    await card.getByRole('button').first().click();
    await page.getByTestId('customerAddressSearchEntry').click();
    await page.getByTestId('customerAddressSearchField').fill('玉泉');
    await page.getByRole('radio', { name: /玉泉新村/ }).click();
    await press(page, '确认地址');
    await expect(place).toHaveValue('玉泉新村');
    await press(page, '保存地址');
  });
  // The place is part of the text on the card, so after the move `card` no longer finds it and a
  // new locator is needed.
  const moved = page.locator('[data-testid^=addressCard_]', { hasText: '玉泉新村-7 幢 302 室' });
  await moved.getByRole('button', { name: '设为默认' }).click();
  await expect(moved).toContainText('默认地址');
  expect(mine().find(({ isDefault }) => isDefault)?.mapAddress).toBe('玉泉新村');

  await test.step('a phone number is set back, though nobody knows whether the other one has arrived', async () => {
    await moved.getByRole('button').first().click();
    const phone = page.getByTestId('customerAddressPhoneField');
    await phone.fill('13800000002');
    // The platform may have the new number already, but the app can't tell, as its attempts to
    // look are lost too. Setting the old number back therefore has to be sent, even though it
    // equals what the app last knew. The stored number proves it.
    demo.control.disturb('PATCH /customer/addresses/*', { lose: 'answer' });
    // Before it is saved, and after.
    demo.control.disturb('GET /customer/addresses', { lose: 'answer' });
    demo.control.disturb('GET /customer/addresses', { lose: 'answer' });
    await press(page, '保存地址');
    await expect(page.getByText('暂未确认是否成功')).toBeVisible();
    await phone.fill('13800000001');
    await press(page, '保存地址');
    await expect(phone).toHaveCount(0);
    expect(mine().find(({ mapAddress }) => mapAddress === '玉泉新村')?.contactPhone).toBe('13800000001');
  });

  await moved.getByRole('button').first().click();
  // The address is deleted, but the answer is lost. The card must still go, and the platform's
  // list confirms the deletion.
  demo.control.disturb('DELETE /customer/addresses/*', { lose: 'answer' });
  await press(page, '删除地址');
  await confirm(page, '删除');
  await expect(moved).toHaveCount(0);
  expect(mine().some(({ mapAddress }) => mapAddress === '玉泉新村')).toBe(false);
});

test('a person chooses where technicians come to: at an address, or here once the phone may tell', async ({
  page,
}) => {
  await enter(page, { permissions: { location: 'denied' } });
  const servicePlace = page.getByLabel('服务位置');
  await press(page, '首页位置');
  await page.getByTestId('homeLocationSearchField').fill('海创园');
  await page.getByTestId('homeOrderAddressTitle').click();
  await expect(servicePlace).toHaveText('海创园 3 号楼');

  await press(page, '首页位置');
  await page.getByTestId('homeRelocateButton').click();
  await expect(page.getByRole('heading', { name: '请开启位置权限' })).toBeVisible();
  await press(page, '去设置');
  // The position is set before the app returns, ready for when it may ask. Pausing and resuming
  // are two calls, so the app goes through both states, with the permission granted on its return
  // as after a visit to the settings.
  await locate(page);
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() =>
    window.__host?.set({ lifecycle: 'resumed', permissions: { location: 'granted' } }),
  );
  const here = page.getByTestId('homeCurrentLocationPageLabel');
  await expect(here).toHaveText('翠苑一区');
  await here.click();
  await expect(servicePlace).toHaveText('翠苑一区');
});

test('a place near the person, or one that is found by its name, can be sent', async ({ page }) => {
  await enter(page, { permissions: { location: 'denied' } });
  await press(page, '发送位置');
  await expect(page.getByText('定位暂不可用，可重新定位或手动搜索')).toBeVisible();
  // Granting the permission isn't enough here: a position must be set too, and the person asks for
  // it again with a tap.
  await page.evaluate(() => window.__host?.set({ permissions: { location: 'granted' } }));
  await locate(page);
  await press(page, '重新定位');
  await page.getByRole('radio', { name: /古荡湾新村/ }).click();
  await expect(page.getByText('已选 古荡湾新村')).toBeVisible();
  // The search comes after a nearby place was chosen, so the result also shows that the later
  // choice replaces the earlier one.
  await page.getByTestId('locationSearchInput').fill('武林');
  await page.getByRole('radio', { name: /武林广场/ }).click();
  await press(page, '确定位置');
  await expect(page.getByLabel('结果')).toHaveText('武林广场');
});

test('who comes back with another city in mind is asked whether it still holds', async ({ page }) => {
  await enter(page);
  await press(page, '首页位置');
  await locate(page);
  await page.getByTestId('homeRelocateButton').click();
  const servicePlace = page.getByLabel('服务位置');
  await expect(servicePlace).toHaveText('翠苑一区');
  await press(page, '首页位置');
  await page.getByTestId('homeOrderAddressTitle').filter({ hasText: '静安寺' }).click();
  await expect(servicePlace).toHaveText('静安寺');

  // The chosen place outlives the reload, and so does the phone's position in another city. That
  // conflict brings up the question, and switching takes the current position over the chosen
  // address.
  await page.reload();
  await expect(page.getByRole('dialog')).toContainText('当前定位在杭州，与已选择的上海不一致');
  await press(page, '切换');
  await expect(servicePlace).toHaveText('翠苑一区');
});
