/*
 * Checks what somebody who can't see the screen is given: the named group that takes focus when a
 * page opens, the texts added to the live log, and the description of a dialog. The first test
 * moves one order along in the demo backend while its page stays open, the second walks through
 * the app by its tabs and settings.
 */
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { openOrder, openSettings, openTab, playPhone, press, signIn } from './steps.ts';

test('who doesn’t see an order hears which page opened, what it says, and that it moves on', async ({
  page,
  demo,
}) => {
  const orderId = demo.use(orderStories).actions.create({ service: 'head', until: 'accept' });
  await openOrder(page, people[0], orderId, { targetMode: 'CUSTOMER' });
  await expect(page.getByRole('group', { name: '订单详情' })).toBeFocused();
  await expect(page.getByTestId('customerOrderInformationCard')).toMatchAriaSnapshot(`
    - text: /订单编号 LX\\d+/
    - button "复制订单号"
    - text: /技师名称 沈知夏/
    - button "咨询技师"
    - text: /服务地址 文新家园/
    - button "复制地址"
  `);
  const said = await page.evaluateHandle(() => {
    const texts: (string | null)[] = [];
    const listen = new MutationObserver((changes) => {
      for (const { addedNodes } of changes) for (const { textContent } of addedNodes) texts.push(textContent);
    });
    // Listening has to begin before the order moves, because the observer reports only nodes added
    // from here on. Without `subtree` it sees direct children of the log, so each announcement has
    // to be a node of its own.
    listen.observe(document.querySelector('[role=log]') as Element, { childList: true });
    return texts;
  });
  demo.use(orders).actions.take(orderId, 'depart');
  await expect.poll(() => said.jsonValue()).toEqual(['技师出发中']);
  const arrived = `技师已到达，服务码 ${demo.use(orders).named(orderId).serviceCode}`;
  demo.use(orders).actions.take(orderId, 'arrive');
  // The whole list is compared, so an announcement that came twice or out of order would fail here
  // too.
  await expect.poll(() => said.jsonValue()).toEqual(['技师出发中', arrived]);
  demo.use(orders).actions.take(orderId, 'start');
  await expect.poll(() => said.jsonValue()).toEqual(['技师出发中', arrived, '服务中']);
});

test('who doesn’t see the page hears its name when it has changed beneath their finger, and what a question is about', async ({
  page,
}) => {
  const isRead = (name: string) => expect(page.getByRole('group', { name, exact: true })).toBeFocused();
  await playPhone(page, { consent: true });
  await page.goto('/');
  await isRead('欢迎来到澜栖汇');
  await signIn(page, people[0]);
  await isRead('首页');
  await page.getByRole('button', { name: '更多' }).last().click();
  await isRead('技师');
  await openTab(page, '消息');
  await expect(page.getByRole('group', { name: '消息', exact: true })).toBeVisible();
  await openSettings(page);
  await press(page, '退出登录');
  await expect(page.getByRole('dialog', { name: '退出当前账号？' })).toHaveAccessibleDescription(
    /重新验证手机号/,
  );
});
