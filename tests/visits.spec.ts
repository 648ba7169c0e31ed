/*
 * Plays a technician's visits, from accepting an order to the refund after it, in the app and
 * against a demo backend that the tests steer. An order is created at a chosen stage, opened in
 * the app and moved on by presses, while `demo.control` delays, refuses or loses answers or lets
 * time pass. What comes of it is read from the page and, in many tests, from the demo's orders or
 * its recorded requests too. A disturbance has to be set before the press that sends its request.
 * A notification puts a further page above the open ones, so a locator can then match several, and
 * `last()` takes the upper one.
 */
import type { Page } from '@playwright/test';
import { afterSales } from '#demo/areas/after-sales.ts';
import { samplePhoto } from '#demo/areas/incidents.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { orders } from '#demo/areas/orders.ts';
import { timetable } from '#demo/areas/timetable.ts';
import { visits } from '#demo/areas/visits.ts';
import { people } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import type { HostSceneChange } from '#platform/host/host-script.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseFiles,
  confirm,
  doubleTap,
  inHangzhou,
  on,
  openOrder,
  openTab,
  openWorkbench,
  press,
  tapNotification,
} from './steps.ts';

const technician = people[2];
const minute = 60_000;

/**
 * The last step that the order has been through when the test gets it. After 'pay' the page offers
 * to accept it, after 'arrive' to start the service.
 */
type Until = 'pay' | 'accept' | 'depart' | 'arrive' | 'start';
const tellOrder = (demo: Demo, until: Until) =>
  demo.use(orderStories).actions.create({ service: 'head', until });

/**
 * The phone's own permissions are spread last and win over the camera's default. A scene with `{
 * location: 'askable' }` thus ends up with that and a granted camera.
 */
const openVisit = (page: Page, orderId: string, phone: HostSceneChange = inHangzhou) =>
  openOrder(page, technician, orderId, {
    targetMode: 'WORKER',
    phone: { ...phone, permissions: { camera: 'granted', ...phone.permissions } },
  });

const next = (page: Page) => page.getByTestId('workerOrderPrimaryAction');
const told = (page: Page, text: string) => expect(page.getByText(text)).toBeVisible();

async function takePhoto(page: Page, slot: string) {
  await press(page, slot);
  // State 4 is HAVE_ENOUGH_DATA: the camera's picture is running. A shutter pressed earlier might
  // have no frame to take.
  await expect(page.locator('video')).toHaveJSProperty('readyState', 4);
  await page.getByTestId('cameraShutter').click();
  await press(page, '使用');
}

/** `button` opens the album. */
async function pickPhoto(page: Page, button: string) {
  const { bytes, type: mimeType } = samplePhoto;
  await chooseFiles(page, button, { name: '通话记录.gif', mimeType, buffer: Buffer.from(bytes) });
}

test('a visit goes on where it was after the app was killed, and lost answers take no step twice', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'pay');
  await openVisit(page, id);
  /** The app is killed and started again, and offers the step that comes next. */
  const goOnWith = async (step: string) => {
    // The text is checked on both sides of the reload. Before it, this waits until the previous
    // step has come through, so that the app isn't killed too early; after it, it shows that the
    // step was restored and not just left on the screen.
    await expect(next(page)).toHaveText(step);
    await page.reload();
    await expect(next(page)).toHaveText(step);
    await next(page).click();
  };
  await next(page).click();
  await confirm(page, '接单');

  await goOnWith('确认出发');
  await told(page, '出发后将持续共享位置');
  await confirm(page, '确认');
  await expect(next(page)).toHaveText('确认到达');
  const door = demo.use(orders).named(id).address;
  // 0.01 degrees of latitude are about 1.1 km, so the technician is reported south of the door and
  // still on the way.
  const way = { ...inHangzhou.location, latitude: (door.latitude ?? 0) - 0.01 };
  await page.evaluate((fix) => window.__host?.locate({ timestampMillis: Date.now(), ...fix }), way);
  // Precision 1 accepts a difference of less than 0.05 degrees. It is polled because the position
  // travels from the phone through the app to the order.
  await expect.poll(() => demo.use(orders).named(id).position?.latitude).toBeCloseTo(way.latitude, 1);

  await goOnWith('确认到达');
  await takePhoto(page, '拍摄照片');
  const photo = page.getByRole('button', { name: '删除第 1 张照片' });
  await expect(photo).toBeVisible();
  // Whoever leaves the form begins it anew.
  await page.goBack();
  await next(page).click();
  await expect(photo).toHaveCount(0);
  await takePhoto(page, '拍摄照片');
  // The delay leaves time to go back while the proof is being sent, and the lost answer leaves the
  // app without word of whether it arrived.
  demo.control.disturb('POST /worker/orders/*/arrive', { delayMs: 2000, lose: 'answer' });
  await press(page, '提交凭证并确认到达');
  await told(page, '到达位置提示');
  await confirm(page, '仍然提交');
  // Whoever doesn't wait for the photo can reach the customer meanwhile.
  await page.goBack();
  // As long as the arrival is under way, the next step can't be pressed, but the customer can be
  // contacted.
  await expect(next(page)).toBeDisabled();
  await expect(page.getByRole('button', { name: '咨询' })).toBeEnabled();

  await goOnWith('开始服务');
  const code = page.getByTestId('serviceCodeInput');
  const { serviceCode } = demo.use(orders).named(id);
  // A code that is surely wrong: '0000', or '1111' for an order whose own code happens to be
  // '0000'.
  await code.pressSequentially(serviceCode === '0000' ? '1111' : '0000');
  await told(page, '服务码不正确，请与客户核对');
  await expect(code).toHaveValue('');
  // This has to be checked before more is typed, since `pressSequentially` focuses the field by
  // itself.
  await expect(code).toBeFocused();
  // The last character sends the code; there is no button to press.
  await code.pressSequentially(serviceCode);

  demo.control.disturb('POST /worker/orders/*/complete', { lose: 'answer' });
  await goOnWith('服务完成');
  await confirm(page, '服务完成');
  await told(page, '服务完成成功');
  await expect(next(page)).toBeHidden();
  // One request, although its answer was lost: the app has to find out that the order is complete
  // without sending the step again.
  expect(demo.control.requests('POST /worker/orders/*/complete')).toHaveLength(1);
  await expect.poll(() => demo.use(visits).actions.completionOf(id)).toHaveProperty('latitude');
});

test('of two pages of a form, one of them opened by a notification, the one that is sent first counts', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'depart');
  await openVisit(page, id);
  await next(page).click();
  // A locator is looked up anew at each use, so the same `forms` counts one page here, two after
  // the notification, one after the first form is sent and none at the end.
  const forms = on(page, 'workerArrivalCheckIn');
  await takePhoto(page, '拍摄照片');
  await forms.getByRole('textbox').fill('门牌在楼后');
  await tapNotification(page, { type: 'ORDER_CHANGED', orderId: id, targetMode: 'WORKER' });
  await expect(on(page, 'workerOrderDetail')).toHaveCount(2);
  // Two pages of the same order now lie on top of each other, each with this button. `last()`
  // takes the upper one, which opens a second, empty form.
  await next(page).last().click();
  await expect(forms).toHaveCount(2);
  await expect(forms.last().getByRole('textbox')).toHaveValue('');
  await takePhoto(page, '拍摄照片');
  await press(page, '提交凭证并确认到达');
  await confirm(page, '仍然提交');
  await told(page, '已确认到达');
  await expect(forms).toHaveCount(1);
  expect(demo.use(orders).named(id).status).toBe('ARRIVED');

  await page.goBack();
  // The first form stayed beneath with its text and photo, and doesn't know yet that the order has
  // moved on.
  await expect(forms.getByRole('textbox')).toHaveValue('门牌在楼后');
  await expect(page.getByRole('button', { name: '删除第 1 张照片' })).toBeVisible();
  await press(page, '提交凭证并确认到达');
  await confirm(page, '仍然提交');
  await told(page, '已确认到达，以之前提交的凭证为准');
  await expect(forms).toHaveCount(0);
  await expect(next(page)).toHaveText('开始服务');
  // Still one request: the second attempt ended without sending its proof, so the first proof
  // can't be overwritten.
  expect(demo.control.requests('POST /worker/orders/*/arrive')).toHaveLength(1);
});

test('whoever goes back quickly from order to order, by the button below them, leaves both', async ({
  page,
  demo,
}) => {
  await openVisit(page, tellOrder(demo, 'accept'));
  const orderId = tellOrder(demo, 'depart');
  await tapNotification(page, { type: 'ORDER_CHANGED', orderId, targetMode: 'WORKER' });
  await expect(next(page).last()).toHaveText('确认到达');
  const details = on(page, 'workerOrderDetail');
  // Both taps fall on the same spot. The first closes the upper page, and the second has to count
  // for the page beneath instead of getting lost while the upper one leaves.
  await doubleTap(details.last().getByRole('button', { name: '返回' }).last());
  await expect(details).toHaveCount(0);
});

test('a customer turns up after all, and the service begins without the code, for a reason and with a photo', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'arrive');
  await openVisit(page, id);
  await next(page).click();
  await press(page, '联系不上客户');
  await confirm(page, '开始等待');
  await press(page, '客户已联系');
  // Each `disturb` covers one request, so three are lined up. The incident can't be read three
  // times in a row, and the page must still get to the news that the waiting is over.
  for (let failure = 0; failure < 3; failure += 1) {
    const refuse = { status: 503, code: 'BUSY', message: '系统繁忙' } as const;
    demo.control.disturb('GET /worker/orders/*/service-incident', { refuse });
  }
  await confirm(page, '确认');
  await told(page, '客户失联处理已结束，可以继续服务');
  await press(page, '客户无法获取服务码');
  // The form names what is missing one thing at a time, first the reason and then the photo.
  // Nothing is sent until both are there.
  await press(page, '提交凭证并开始服务');
  await told(page, '请说明客户无法获取服务码的原因');
  await page.getByLabel('情况说明').fill('客户手机没电，已当面确认');
  await press(page, '提交凭证并开始服务');
  await told(page, '请至少上传1张现场照片');
  await takePhoto(page, '添加图片');
  await expect(page.getByRole('button', { name: '删除图片' })).toBeVisible();
  const start = 'POST /worker/orders/*/start-service';
  demo.control.disturb(start, { refuse: { status: 503, code: 'BUSY', message: '系统繁忙' } });
  await press(page, '提交凭证并开始服务');
  await confirm(page, '确认开始');
  // Without waiting for the refused request, the checks below could pass before it was even sent,
  // and would say nothing about whether the text outlives a refusal.
  await expect.poll(() => demo.control.requests(start)).toHaveLength(1);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByLabel('情况说明')).toHaveValue('客户手机没电，已当面确认');
  await press(page, '提交凭证并开始服务');
  await confirm(page, '确认开始');
  await told(page, '服务已开始');
  await expect(on(page, 'workerStartService')).toBeHidden();
  await expect(next(page)).toHaveText('服务完成');
  expect(demo.use(orders).named(id).status).toBe('IN_SERVICE');
});

test('whoever leaves the form while the service begins by it isn’t asked for the code any more', async ({
  page,
  demo,
}) => {
  await openVisit(page, tellOrder(demo, 'arrive'));
  await next(page).click();
  await press(page, '客户无法获取服务码');
  await page.getByLabel('情况说明').fill('客户手机没电，已当面确认');
  await takePhoto(page, '添加图片');
  // 1500 ms keep the request under way while the form is left. The order's page then has to move
  // on to the next step by itself.
  demo.control.disturb('POST /worker/orders/*/start-service', { delayMs: 1500 });
  await press(page, '提交凭证并开始服务');
  await confirm(page, '确认开始');
  await page.goBack();
  await expect(on(page, 'workerStartService')).toHaveCount(0);
  await expect(next(page)).toHaveText('服务完成');
});

test('a form whose order ends while it is sent closes, also beneath the page of a notification', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'arrive');
  await openVisit(page, id);
  await next(page).click();
  demo.control.disturb('POST /worker/orders/*/start-service', { delayMs: 2000 });
  // Typing the whole code sends it. The request is held up for 2000 ms, in which the customer
  // applies and the application is agreed to, so the order ends under the form.
  await page.getByTestId('serviceCodeInput').pressSequentially(demo.use(orders).named(id).serviceCode);
  demo.use(afterSales).actions.apply(id, { reasonCode: 'OTHER', reasonText: '临时有事' });
  demo.use(afterSales).actions.answer(id, 'AGREE');
  await tapNotification(page, { type: 'ORDER_CHANGED', orderId: id, targetMode: 'WORKER' });
  await told(page, '订单操作可能未成功，请返回订单查看');
  // The form lies beneath the notification's page, so being out of sight wouldn't be enough: it
  // has to be gone.
  await expect(on(page, 'workerStartService')).toHaveCount(0);
});

test('nobody opens: the technician waits, shows that they tried, and the platform decides', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'arrive');
  await openVisit(page, id);
  await next(page).click();
  await press(page, '联系不上客户');
  await confirm(page, '开始等待');
  const wait = on(page, 'workerCustomerUnreachable');
  await expect(wait).toContainText('请在服务地点等待');
  // The waiting has to outlive the app: after the restart the order offers to go on with it
  // instead of starting the service.
  await page.reload();
  await expect(next(page)).toHaveText('处理失联');
  await next(page).click();
  await press(page, '添加图片');
  await pickPhoto(page, '从相册选择');
  await expect(wait).toContainText('1/6');
  await expect(wait.getByRole('button', { name: '提交平台审核' })).toBeDisabled();
  await wait.getByRole('textbox').fill('已拨打三次电话');

  // The next answer tells the app the time.
  demo.control.passTime(16 * minute);
  // This press fetches that answer. Without a request the app wouldn't hear that 16 minutes, or
  // 960,000 ms, have passed.
  await press(page, '重新校验');
  await expect(wait.getByRole('status')).toHaveText('现场等待已结束');
  demo.control.disturb('POST /worker/service-incidents/*/submit', { lose: 'answer' });
  await press(page, '提交平台审核');
  await confirm(page, '仍然提交');
  await told(page, '已提交平台审核');
  await expect(next(page)).toHaveText('查看售后');
  await next(page).click();
  await expect(wait).toContainText('记录已提交');
  await expect(wait).toContainText('已拨打三次电话');

  // The platform's decision is made straight in the demo's data, and the pages have to pick it up
  // when the technician returns to them.
  demo.use(afterSales).actions.decide(id, true, '已核实通话记录');
  await page.goBack();
  await expect(on(page, 'workerOrderDetail')).toContainText('扣款已核定，余款退回中');
  await next(page).click();
  await expect(wait).toContainText('平台已确认失联');
  await expect(wait).toContainText('已核实通话记录');
  await page.goBack();
  // Time passes first, then the timetable catches up with what has fallen due. This takes the
  // refund from being under way to being done.
  demo.control.passTime(minute);
  demo.use(timetable).actions.catchUp();
  await expect(on(page, 'workerOrderDetail')).toContainText('扣款处理完成');
});

test('a visit that is broken off says before what it brings, and can be taken up again', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'arrive');
  await openVisit(page, id);
  await next(page).click();
  const preview = 'GET /worker/orders/*/service-disputes/refund-preview';
  // Nothing can be submitted as long as the amounts are unknown. The refusal covers one request,
  // so calculating again gets them.
  demo.control.disturb(preview, { refuse: { status: 503, code: 'BUSY', message: '系统繁忙' } });
  await press(page, '取消订单（客户/技师）');
  const dispute = on(page, 'workerServiceDispute');
  await expect(dispute.getByRole('button', { name: '确认提交' })).toBeDisabled();
  await press(page, '重新计算');
  await expect(dispute).toContainText('服务费按订单分成计算');
  await dispute.getByRole('textbox').fill('客户临时要出门');
  await page.goBack();
  await expect(dispute).toHaveCount(0);
  await press(page, '取消订单（客户/技师）');
  await expect(dispute.getByRole('textbox')).toHaveValue('');
  await dispute.getByRole('textbox').fill('客户临时要出门，已当面说好');
  await press(page, '确认提交');
  await confirm(page, '确认提交');
  await told(page, '已提交，等待客人确认');

  await expect(next(page)).toHaveText('查看售后');
  await next(page).click();
  await press(page, '撤回申请');
  await confirm(page, '确认撤回');
  await told(page, '已撤回取消申请');
  await expect(on(page, 'workerAfterSaleDetail')).toContainText('你已撤回取消订单申请');
  await page.goBack();
  // Withdrawing puts the order back to where it was before the dispute: arrived, with the service
  // still to start.
  await expect(next(page)).toHaveText('开始服务');
});

test('an order that its customer takes back in the last moment can’t be accepted any more', async ({
  page,
  demo,
}) => {
  const id = tellOrder(demo, 'pay');
  await openVisit(page, id);
  await next(page).click();
  await told(page, '接单后将向你展示客户的完整服务地址和联系方式。');
  // The order is cancelled while the confirmation is open. The app still takes it for acceptable,
  // so the confirmed step has to fail and bring the page up to date.
  demo.use(orders).cancel(demo.use(orders).named(id), 'CUSTOMER_CANCELLED');
  await confirm(page, '接单');
  await told(page, '状态已更新，请刷新后按最新状态操作');
  await expect(next(page)).toBeHidden();
  expect(demo.use(orders).named(id).status).toBe('CANCELLED');
});

test('a card tells what came of a step, also where that takes it out of its tab', async ({ page, demo }) => {
  const id = tellOrder(demo, 'pay');
  tellOrder(demo, 'start');
  await openWorkbench(page, technician);
  await openTab(page, '订单');
  const pressOnNewest = async (tab: string, name: string) => {
    await page.getByRole('tab', { name: tab }).click();
    // The panels of the other tabs are inert, so this matches the one in front. It is looked up
    // anew at each use and follows the change of tab.
    const shown = page.locator('[role=tabpanel]:not([inert])');
    // Playwright would scroll the pages to the one that just moves out.
    await expect(page.getByRole('tab', { name: tab, selected: true })).toBeVisible();
    // The panel slides in, and at x = 0 it has come to rest. `exact` then keeps '接单' from matching
    // a longer name that contains it.
    await expect.poll(async () => (await shown.boundingBox())?.x).toBe(0);
    await shown.getByRole('button', { name, exact: true }).first().click();
  };
  await pressOnNewest('待接单', '接单');
  // This takes the created order out of the running, so the next press on this tab opens another
  // one that waits there.
  demo.use(orders).cancel(demo.use(orders).named(id), 'CUSTOMER_CANCELLED');
  await confirm(page, '接单');
  await told(page, '状态已更新，请刷新后按最新状态操作');

  // From its page, which closes then.
  await pressOnNewest('待接单', '头部舒压');
  await next(page).click();
  await confirm(page, '接单');
  await told(page, '接单成功');
  await expect(on(page, 'workerOrderDetail')).toHaveCount(0);

  await pressOnNewest('进行中', '服务完成');
  await confirm(page, '服务完成');
  await told(page, '服务完成成功');
});

test('who refuses to be located is led to the settings, and sets off once they have allowed it', async ({
  page,
  demo,
}) => {
  // The phone asks for the location, and the answer is no. These permissions replace those of
  // `inHangzhou` as a whole, and `openVisit` adds the camera.
  const askable = { permissions: { location: 'askable' }, whenAsked: { location: 'denied' } } as const;
  await openVisit(page, tellOrder(demo, 'accept'), { ...inHangzhou, ...askable });
  await next(page).click();
  await confirm(page, '确认');
  await told(page, '需要定位权限');
  await press(page, '去设置');
  // The function runs in the page and can't see the test's variables, so the scene is handed over
  // as an argument.
  const change = (scene: HostSceneChange) => page.evaluate((scene) => window.__host?.set(scene), scene);
  await change({ lifecycle: 'paused' });
  // The permission changes together with the return to the app. Nobody presses the step again: the
  // departure has to go on by itself.
  await change({ lifecycle: 'resumed', permissions: { location: 'granted' } });
  await expect(next(page)).toHaveText('确认到达');
});

test('the workbench leads to a customer who wants money back, and rests when the technician does', async ({
  page,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'back', until: 'complete' });
  const wish = {
    reasonCode: 'SERVICE_DISSATISFIED',
    reasonText: '提前结束',
    requestedRefundAmountCents: 5000,
  };
  demo.use(afterSales).actions.apply(id, wish);
  await openVisit(page, id);
  await page.goBack();
  // While one is being looked for, none of the others can be: it would open by itself later.
  const lookups = page.getByTestId(/^workerHomeAfterSale_/);
  // A second case has to be there and enabled first, or the check that none can be pressed would
  // prove little.
  await expect(lookups.nth(1)).toBeEnabled();
  demo.control.disturb('GET /worker/after-sales', { delayMs: 1500 });
  await page.getByTestId(`workerHomeAfterSale_${id}`).click();
  await expect(lookups.and(page.locator(':enabled'))).toHaveCount(0);
  const detail = on(page, 'workerAfterSaleDetail');
  await expect(detail).toContainText('提前结束');
  // The double click must open one sheet and no more: with two, the reason's placeholder would
  // match twice and filling it would fail.
  await page.getByRole('button', { name: '拒绝退款' }).dblclick();
  await press(page, '确认拒绝退款');
  await told(page, '请填写拒绝原因');
  const reason = page.getByPlaceholder('填写协商结果或拒绝原因');
  const giveReason = async () => {
    await reason.fill('服务时长足够，已和客户说明');
    await pickPhoto(page, '添加图片');
    // The photo has to be in the form before it is sent, as the recorded answer is expected to
    // hold it.
    await expect(page.getByRole('button', { name: '删除图片' })).toBeVisible();
    await press(page, '确认拒绝退款');
  };
  const refuse = { status: 422, code: 'WORDING', message: '说明含有敏感词' } as const;
  // The second gives time to leave the page before the refusal arrives, so the failure has to be
  // told outside the sheet.
  demo.control.disturb('POST /worker/after-sales/*/*', { delayMs: 1000, refuse });
  await giveReason();
  // Whoever doesn't wait for it learns all the same that it failed, and fills it in again.
  await page.goBack();
  await told(page, '售后处理可能未提交，请返回售后查看');
  await expect(reason).toHaveCount(0);
  await press(page, '拒绝退款');
  await expect(reason).toHaveValue('');
  await giveReason();
  await expect(detail).toContainText('你已拒绝退款');
  // Arrays have to match in length here: one answer, so the refused attempt left none behind, and
  // one photo, whatever its fields.
  expect(demo.use(orders).named(id).afterSales[0]?.answers).toMatchObject([
    { decision: 'REJECT', statement: '服务时长足够，已和客户说明', photos: [{}] },
  ]);
  await press(page, '查看图片凭证');
  await expect(on(page, 'image-viewer').getByRole('img').first()).toBeVisible();
  await page.goBack();
  await expect(on(page, 'image-viewer')).toHaveCount(0);
  await page.goBack();

  const receiving = page.getByRole('switch', { name: '接单开关' });
  await receiving.click();
  await told(page, '已切换为休息状态');
  await expect(receiving).not.toBeChecked();
  await openTab(page, '订单');
  await expect(page.getByRole('heading', { name: '我的订单' })).toBeVisible();
});

test('whoever has agreed to a refund refuses it no more with a sheet that was open before', async ({
  page,
  demo,
}) => {
  const id = demo.use(orderStories).actions.create({ service: 'back', until: 'complete' });
  const wish = { reasonCode: 'OTHER', reasonText: '提前结束', requestedRefundAmountCents: 5000 };
  demo.use(afterSales).actions.apply(id, wish);
  await openVisit(page, id);
  await press(page, /^其他/);
  await press(page, '拒绝退款');
  const statement = page.getByPlaceholder('填写协商结果或拒绝原因');
  await statement.fill('服务时长足够');
  // The sheet stays open beneath with its text, while the same case is opened and agreed to above
  // it.
  await tapNotification(page, { type: 'ORDER_CHANGED', orderId: id, targetMode: 'WORKER' });
  await press(page, /^其他/);
  await press(page, '同意退款');
  await press(page, '确认同意退款');
  // A function, so that each call reads the order's current answers.
  const answers = () => demo.use(orders).named(id).afterSales[0]?.answers;
  await expect(on(page, 'workerAfterSaleDetail').last()).toContainText('退款申请已同意');
  expect(answers()).toMatchObject([{ decision: 'AGREE', statement: '', photos: [] }]);
  await page.goBack();
  await expect(on(page, 'workerAfterSaleDetail')).toHaveCount(1);
  await page.goBack();
  await expect(statement).toHaveValue('服务时长足够');
  await press(page, '确认拒绝退款');
  await told(page, '之前的处理结果已提交，这次填写的内容未提交');
  await expect(on(page, 'workerAfterSaleDetail')).toContainText('退款申请已同意');
  // The late refusal added nothing: the agreement remains the one answer.
  expect(answers()).toHaveLength(1);
});
