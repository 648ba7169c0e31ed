import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import { openOrder } from './steps.ts';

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
  const status = page.getByRole('status').filter({ hasText: '技师' });
  await expect(status).toHaveText('技师已接单');
  demo.use(orders).actions.take(orderId, 'depart');
  await expect(status).toHaveText(/^技师(?!已接单)/);
});
