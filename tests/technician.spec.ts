/*
 * Follows a technician through withdrawals, the schedule and the service area, and checks that the
 * app and the backend agree after requests were lost or refused. Each test enters by
 * `openWorkbench`, and the disturbances are set right before the request they should hit. In the
 * schedule test a customer in a second browser context shows what the technician's changes mean
 * for bookings. Later steps rely on the values that earlier ones left behind, so their order
 * matters.
 */
import type { Page } from '@playwright/test';
import { workerFinance } from '#demo/areas/worker-finance.ts';
import { workerServiceAreas } from '#demo/areas/worker-service-areas.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import { on, openWorkbench, openWorkerPicker, playPhone, press, signIn } from './steps.ts';

const [customer, , technician] = people;
const accountId = accountIdOf(technician);
/**
 * The phone number links the two lists: `people` knows who signs in, `technicians` has the number
 * that the cards and the service area go by.
 */
const { workerNo = '' } = technicians.find(({ phone }) => phone === technician.phone) ?? {};

/**
 * Returns once the field for the amount is gone. That doesn't tell whether the withdrawal was made
 * or held back, so the caller has to check.
 */
async function withdraw(page: Page, yuan: string) {
  await page.getByTestId('workerFinanceWithdrawButton').click();
  await page.getByLabel('提现金额').fill(yuan);
  await press(page, '确认提现');
  await expect(page.getByLabel('提现金额')).toHaveCount(0);
}

test('whatever gets lost on the way, one wish makes one withdrawal', async ({ page, demo }) => {
  demo.control.takeOver();
  const { withdrawalsOf, moveWithdrawal } = demo.use(workerFinance).actions;
  // The demo may already have withdrawals for this technician, so the checks below count from
  // here: with 3 before, 4 are expected after the first wish and 5 after the second.
  const before = withdrawalsOf(accountId).length;
  await openWorkbench(page, technician);
  await press(page, '收入明细');

  // The first amounts have to be there before the refusal is set. It should hit the refresh, whose
  // failure leaves older amounts on the screen.
  await expect(page.getByTestId('workerFinanceWithdrawButton')).toBeEnabled();
  demo.control.disturb('GET /worker/finance/ledger-summary', {
    refuse: { status: 503, code: 'BUSY', message: '服务繁忙' },
  });
  await (await Hand.on(page)).place({ x: 180, y: 300 }, { x: 0, y: 260 });
  await expect(page.getByText('当前金额可能不是最新')).toBeVisible();

  // From the moment on in which it is sent nothing gets through, and the app is killed.
  await page.getByRole('tab', { name: '提现' }).click();
  await expect(page.getByTestId(/^withdrawal-/).first()).toBeVisible();
  const loseNext = (...lost: readonly ('request' | 'answer')[]) => {
    for (const lose of lost) demo.control.disturb('POST /worker/finance/withdrawals', { lose });
  };
  // Neither of these two posts reaches the backend, so at this point no withdrawal exists, though
  // the app can't know that.
  loseNext('request', 'request');
  await withdraw(page, '50');
  await expect(page.getByText('暂未确认提现是否提交成功')).toBeVisible();
  await page.reload();
  await press(page, '收入明细');
  await page.getByTestId('workerFinanceWithdrawButton').click();
  // Another amount than the open one of 50. The app has to hold it back, even after the restart,
  // and point to the unconfirmed one.
  await page.getByLabel('提现金额').fill('60');
  await press(page, '确认提现');
  await expect(page.getByLabel('提现金额')).toHaveCount(0);
  await expect(page.getByText('上一笔 50.0 元提现结果尚未确认，请先按原金额重试')).toBeVisible();

  // Now only the answer is missing. Nobody may try again because they never hear that it was made.
  loseNext('answer', 'request');
  // The same amount again continues the open wish. This time the first post gets through and only
  // its answer is lost; the one after it doesn't arrive.
  await withdraw(page, '50');
  await expect(page.getByText('暂未确认提现是否提交成功')).toBeVisible();
  await page.reload();
  await press(page, '收入明细');
  await expect(page.getByRole('dialog', { name: '上次的提现已提交' })).toContainText('¥50.00');
  await press(page, '查看进度');
  await expect(on(page, 'withdrawal')).toContainText('处理中');
  expect(withdrawalsOf(accountId)).toHaveLength(before + 1);
  const sent = demo.control.requests('POST /worker/finance/withdrawals').map(({ body }) => body);
  // The bodies are compared as text, and a set keeps equal ones once. Size 1 means that all
  // attempts sent the very same body, and that the 60 never left the phone.
  expect(new Set(sent.map((body) => JSON.stringify(body))).size).toBe(1);

  // Ends the first withdrawal on the backend's side, so that the next 50 can't be taken for a
  // repetition of it.
  moveWithdrawal(accountId, 'fail');
  await press(page, '查询最新结果');
  await expect(on(page, 'withdrawal')).toContainText('失败原因');
  await expect(on(page, 'withdrawal')).not.toContainText('待确认');
  await page.goBack();
  // The same amount once more is another wish.
  await withdraw(page, '50');
  await expect(on(page, 'withdrawal')).toContainText('处理中');
  expect(withdrawalsOf(accountId)).toHaveLength(before + 2);
});

test('what a technician closes can’t be booked, and a day of its own outlives the week', async ({
  page,
  demo,
  browser,
}) => {
  // A context has its own storage, so customer and technician can be signed in side by side. It
  // gets the demo's address so that `goto('/')` works there too.
  const other = await browser.newContext({ baseURL: demo.url });
  const customersPage = await other.newPage();
  await playPhone(customersPage, { consent: true });
  await customersPage.goto('/');
  await signIn(customersPage, customer);
  await customersPage.getByTestId('homeServicesCard').getByRole('button', { name: '肩颈舒缓' }).click();
  await openWorkerPicker(customersPage);
  const card = customersPage.getByTestId(`workerCard_${workerNo}`);
  await card.getByRole('button', { name: '选择' }).click();
  /** How many times the customer can choose from in four days. */
  const timesOffered = async () => {
    // Opens the choice of times anew on each call and leaves it again, so that it can be polled.
    // `nth(4)` counts from zero: today is 0, and the day four days ahead is 4.
    await customersPage.getByTestId('bookingTimeSelector').click();
    await customersPage.getByTestId('bookingDateList').getByRole('radio').nth(4).click();
    const count = await customersPage.getByTestId('bookingTimeGrid').getByRole('radio').count();
    await customersPage.goBack();
    return count;
  };
  await expect.poll(timesOffered).toBeGreaterThan(5);

  await openWorkbench(page, technician);
  await page.getByText('排班管理').click();
  const slot = (time: string) => page.getByTestId(`workerScheduleTimeSlot_${time}`);
  // The same index as in `timesOffered`. Both sides have to look at the same day, or the counts
  // would say nothing about the changes.
  await page
    .getByRole('button', { name: /^\d+月\d+日/ })
    .nth(4)
    .click();
  await press(page, '全天接单');
  // The second press is meant: the button switches the whole day, and after it no time is left, as
  // the zero below shows.
  await press(page, '全天接单');
  await press(page, '保存设置');
  await expect(page.getByText('排班已保存')).toBeVisible();
  await expect.poll(timesOffered).toBe(0);

  // Two hours and a half in the morning, of this day alone.
  for (const time of ['09:30', '10:00', '10:30', '11:00', '11:30']) await slot(time).click();
  await press(page, '保存设置');
  // Five slots of half an hour, from 09:30 to 12:00, leave four times to choose from, not five.
  await expect.poll(timesOffered).toBe(4);

  await press(page, '每周模板');
  const removals = on(page, 'weeklySchedule').getByRole('button', { name: /^删除时段/ });
  // `count` doesn't wait. Without this the loop could find no buttons yet and end before it had
  // removed anything.
  await removals.first().waitFor();
  // Each click shortens the list, so the first button is a different one every time, until none is
  // left.
  while ((await removals.count()) > 0) await removals.first().click();
  await press(page, '保存每周模板');
  await expect(slot('09:30')).toHaveAttribute('data-look', 'open');
  // The template has no slot any more, yet this day still offers its four times because it was set
  // on its own.
  expect(await timesOffered()).toBe(4);
  // Gives up the day's own setting. The template is empty by now, so the day turns to rest.
  await press(page, '跟随模板');
  await expect(slot('09:30')).toHaveAttribute('data-look', 'rest');
  // What isn't saved doesn't count.
  await slot('09:30').click();
  await page.goBack();
  await customersPage.getByTestId('bookingTimeSelector').click();
  // The notice speaks of all five days, so the emptied template closes the others as well, and the
  // slot tapped without saving opened nothing.
  await expect(customersPage.getByText('该服务技师未来五天暂无可接时段')).toBeVisible();
  await other.close();
});

test('the service area is saved with every tap, and shows what the backend has after a refusal', async ({
  page,
  demo,
}) => {
  await openWorkbench(page, technician);
  await expect(page.getByText('接单中')).toBeVisible();
  demo.use(workerServiceAreas).actions.rest(workerNo);
  // The change was made on the backend, past the app. Leaving and coming back to the foreground
  // makes it ask for the state again.
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await expect(page.getByText('休息中')).toBeVisible();

  await page.getByTestId('workerHomeLocationButton').click();
  const radius = page.getByTestId('workerServiceRadiusPicker');
  const free = page.getByTestId('workerFreeTravelDistancePicker');
  const taxi = page.getByTestId('workerTravelModeTAXI');
  await expect(radius).toContainText('20 公里');
  await expect(free).toContainText('3 公里');

  demo.control.disturb('PUT /worker/travel-policy', {
    refuse: { status: 409, code: 'POLICY_LOCKED', message: '平台正在调整出行规则' },
  });
  await taxi.click();
  await expect(page.getByText('未保存，已恢复原设置。平台正在调整出行规则')).toBeVisible();
  await expect(taxi).toBeChecked();
  // Sends the refused change again. The refusal is used up, so the taxi is switched off this time.
  await press(page, '重试');
  await expect(taxi).not.toBeChecked();
  await expect(page.getByText('未保存')).toBeHidden();
  // With the taxi off this is the last way to travel that is left, and the app doesn't let it go.
  await page.getByTestId('workerTravelModeTRANSIT').click();
  await expect(page.getByText('请至少保留一种出行方式')).toBeVisible();

  // It was saved, but nobody can know.
  for (const lose of ['answer', 'request'] as const)
    demo.control.disturb('PUT /worker/travel-policy', { lose });
  // Switches the taxi on again. The backend saves that, but the answer is lost and the next
  // request doesn't arrive, so the app may claim neither success nor failure.
  await taxi.click();
  await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
  await expect(page.getByText('未保存')).toBeHidden();
  await taxi.click();
  await expect(taxi).not.toBeChecked();
  // The keyboard focus has to stay on the switch through all the saving and restoring.
  await expect(taxi).toBeFocused();

  demo.control.disturb('PUT /worker/service-area', { lose: 'answer' });
  await radius.click();
  const wheel = page.getByRole('spinbutton');
  // Four rows up lead from 20 to 5 kilometres, so a row of this wheel isn't always one kilometre.
  for (let row = 4; row > 0; row -= 1) await wheel.press('ArrowUp');
  await expect(wheel).toHaveAttribute('aria-valuetext', '5 公里');
  await press(page, '确认');
  await expect(radius).toContainText('5 公里');
  // After a new start the page can't lean on what it last showed: the radius was saved although
  // its answer got lost.
  await page.reload();
  await page.getByTestId('workerHomeLocationButton').click();
  await expect(radius).toContainText('5 公里');
  await expect(taxi).not.toBeChecked();

  await page.getByText('支持免费出行').click();
  await expect(free).toBeHidden();
  await page.getByText('支持免费出行').click();
  // Switching free travel off and on keeps the distance chosen before.
  await expect(free).toContainText('3 公里');
  await free.click();
  // `wheel` is looked up anew, so it now means the one for the free distance. One row up goes from
  // 3 to 2 kilometres.
  await wheel.press('ArrowUp');
  await press(page, '确认');
  await expect(free).toContainText('2 公里');
});
