/*
 * Checks what happens when an answer arrives after the person who caused the request has moved on.
 * Two tables hold the cases: `openings` for things that open once something has come, and
 * `changes` for requests that are refused, and a loop makes a test of each entry. `start` signs in
 * and walks to the last step before the page, and returns a function for that step, so that a test
 * can enter the page more than once. After that the order matters: the answer is held up first,
 * then the errand is run, then the person leaves, and then the answer is let through.
 */
import type { Page } from '@playwright/test';
import { accountBlocks } from '#demo/areas/account-blocks.ts';
import { invitations } from '#demo/areas/invitations.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { sessions } from '#demo/areas/sessions.ts';
import type { RequestPattern } from '#demo/control.ts';
import { accountIdOf, people } from '#demo/people.ts';
import type { Demo } from '#demo/start-demo.ts';
import { expect, test } from './fixtures.ts';
import { Hand } from './hand.ts';
import {
  confirm,
  goOnToChat,
  goToWork,
  holdUp,
  inHangzhou,
  on,
  openTab,
  playPhone,
  press,
  signIn,
} from './steps.ts';

/* People don't wait for an answer: they go back, or tap a notification and write in the chat that it opens. */

const [customer, , technician, newcomer] = people;

test.beforeEach(({ demo }) => demo.control.takeOver());

interface Place {
  readonly who?: { readonly phone: string };
  /**
   * Runs after the sign-in and before the way is walked, so it may change the backend or move
   * about in the app itself, as the entry 删除评论 does.
   */
  readonly prepare?: (demo: Demo, page: Page) => unknown;
  /** A tab, and how the buttons begin that lead from there to the page. */
  readonly way: readonly [tab: string, ...buttons: string[]];
}

interface Errand extends Place {
  /** It is there once the page has loaded, where that takes the same request. */
  readonly button?: string;
  /**
   * Brings about the request that the test holds up. It must not wait for that answer, which is
   * let through only after this has returned; waiting for the request itself, or for the answer to
   * another one, is fine.
   */
  readonly ask: (page: Page, demo: Demo) => Promise<unknown>;
}

/**
 * Walks the way except for its last button, which is left to the returned function. For `['我的',
 * '设置', '黑名单']` it opens 我的 and presses 设置, and each later call presses 黑名单. For a tab alone there
 * is no last button, and the call presses nothing.
 */
async function start(
  page: Page,
  demo: Demo,
  { who = customer, prepare, way, button }: Place & Partial<Errand>,
) {
  await playPhone(page, inHangzhou);
  await page.goto('/');
  await signIn(page, who);
  // Compares the object itself, not the phone number: a case for the technician has to name the
  // entry of `people`, since a copy with the same number would stay on the customer's side.
  if (who === technician) await goToWork(page);
  await prepare?.(demo, page);
  const [tab, ...buttons] = way;
  await openTab(page, tab);
  for (const name of buttons.slice(0, -1)) await follow(page, name);
  /** Opens the page from the one before. */
  return async () => {
    const last = buttons.at(-1);
    if (last) await follow(page, last);
    // The test holds up its request right after this. Were the page still loading, the hold could
    // catch the page's own request instead of the one that `ask` makes.
    if (button) await expect(page.getByRole('button', { name: button })).toBeEnabled();
  };
}

/** The first time, a database is made for the chats. */
const follow = (page: Page, name: string) =>
  page
    .getByRole('button', { name: new RegExp(`^${name}`) })
    .first()
    .click({ timeout: 30_000 });

const attach = async (page: Page, label: string) => {
  await page.getByTestId('chatComposerMore').click();
  await press(page, label);
};
/**
 * Takes the first post on the page, whose actions are folded away until the first click. The name
 * is a pattern so that a button can be found by how it begins.
 */
const actOnPost = async (page: Page, name: RegExp) => {
  await page.getByRole('button', { name: '展开互动操作' }).first().click();
  await page.getByRole('button', { name }).click();
};

/** Whoever chooses a picture is in the album for as long. The returned function ends that. */
async function holdAlbum(page: Page) {
  // The wait begins before the tap that opens the chooser, because an event that has already
  // passed isn't seen by a later wait. It isn't awaited here: `ask` has yet to cause it, and
  // awaiting it now would block the test.
  const opening = page.waitForEvent('filechooser');
  return async () => (await opening).setFiles('demo/media/posts/cat.webp');
}

interface Opening extends Errand {
  /**
   * A file chooser is no request, so 'album' is held by `holdAlbum` and the rest by `holdUp`. Both
   * give back a function that ends the wait, and the test treats them alike.
   */
  readonly slow: RequestPattern | 'album';
  readonly opens: string;
  /** They go back before they tap the notification. */
  readonly leaves?: boolean;
}

/**
 * Each key begins the title of a test, and each entry serves twice: for somebody who goes on to
 * the chat, and for somebody who stays.
 */
const openings: Record<string, Opening> = {
  'the orders to send in a chat': {
    way: ['消息', technician.name],
    ask: (page) => attach(page, '订单'),
    slow: 'GET /account/conversations/*/orders',
    opens: 'chatOrderPicker',
    leaves: true,
  },
  'the coupons to send in a chat': {
    who: technician,
    way: ['消息', customer.name],
    ask: (page) => attach(page, '优惠券'),
    slow: 'GET /customer/coupons/issuable-templates',
    opens: 'chatCouponPicker',
    leaves: true,
  },
  'the field for a comment': {
    way: ['发现'],
    ask: (page) => actOnPost(page, /^评论/),
    slow: 'GET /account/bindings',
    opens: 'postComment',
  },
  'the question for a missing phone number': {
    // The number goes only after the sign-in, which is given the person with their phone. The
    // errand and the request are the same as for the comment field above, but without a number the
    // question opens in place of the field.
    prepare: (demo) =>
      Object.assign(demo.use(sessions).accountNamed(accountIdOf(customer)) ?? {}, { phone: undefined }),
    way: ['发现'],
    ask: (page) => actOnPost(page, /^评论/),
    slow: 'GET /account/bindings',
    opens: 'confirm',
  },
  'the help with a customer whom nobody reaches': {
    who: technician,
    way: ['订单'],
    // The order in question may be far down the list, so the hand reads on until its button is
    // visible. The locator is looked up anew at each use, so it can be made before the row exists.
    async ask(page) {
      const button = page.getByRole('button', { name: '处理失联' }).first();
      await (await Hand.on(page)).readOnTo(button);
      await button.click();
    },
    slow: 'GET /worker/orders/*/service-incident',
    opens: 'workerCustomerUnreachable',
  },
  'the amount of a withdrawal': {
    who: technician,
    way: ['工作台', '收入明细'],
    button: '提现',
    // Pulls the page down to load the summary again, and presses 提现 while that load is held up.
    // The wait is set up before the pull so that a quick request isn't missed, and it is for the
    // request, as the response can't come before `ask` is done.
    async ask(page) {
      const loading = page.waitForRequest('**/ledger-summary');
      await (await Hand.on(page)).place({ x: 180, y: 300 }, { x: 0, y: 260 });
      await loading;
      await press(page, '提现');
    },
    slow: 'GET /worker/finance/ledger-summary',
    opens: 'withdrawalAmount',
  },
  'a new post': {
    who: technician,
    way: ['我的', '我的动态'],
    // The second press is the one that brings up the file chooser for which `holdAlbum` is
    // waiting.
    async ask(page) {
      await press(page, '发布动态');
      await press(page, '从相册选择');
    },
    slow: 'album',
    opens: 'createPost',
  },
  'the frame for a new face': {
    way: ['我的', '编辑个人资料'],
    async ask(page) {
      await press(page, '更换头像');
      await press(page, '从相册选择');
    },
    slow: 'album',
    opens: 'imageCrop',
  },
  'the question about an inviter': {
    who: newcomer,
    way: ['我的', '邀请有礼', '绑定邀请人'],
    // The code is asked of the backend, so it is one that belongs to the customer. What is held up
    // is the preview that leads to the question; the binding itself isn't confirmed here.
    async ask(page, demo) {
      const code = demo.use(invitations).actions.codeOf(accountIdOf(customer));
      await page.getByTestId('bindInviterCodeField').fill(`${code}`);
      await page.getByTestId('bindInviterSubmit').click();
    },
    slow: 'POST /customer/invitation/binding/preview',
    opens: 'confirm',
  },
};

for (const [thing, opening] of Object.entries(openings)) {
  // The second half guards the first. A count of zero would also hold if `opens` named nothing
  // that exists or if `ask` did nothing, so the same errand is run again by somebody who stays,
  // and then the thing must be visible.
  test(`${thing}: nothing opens above the chat to which somebody has gone on`, async ({ page, demo }) => {
    const { who = customer, ask, slow, opens, leaves } = opening;
    const wait = () => (slow === 'album' ? holdAlbum(page) : holdUp(page, slow));
    const open = await start(page, demo, opening);
    await open();
    // Held only now, after the page has opened: some pages send the same request while they load,
    // and that one has to get through.
    const answer = await wait();
    await ask(page, demo);
    if (leaves) await page.goBack();
    await goOnToChat(page, demo, who);
    await answer();
    const field = on(page, 'chat').last().getByRole('textbox');
    await field.fill('在的，请稍等');
    // Something that opens late needs time to show itself. Right after the answer the count would
    // be zero in any case, and the check would prove nothing.
    await page.waitForTimeout(500);
    await expect(on(page, opens)).toHaveCount(0);
    // Having nothing on top isn't enough: the chat must also have kept the focus, or the person's
    // next words would be lost.
    await expect(field).toBeFocused();

    await page.goBack();
    await expect(field).toHaveCount(0);
    // Whoever went back before the chat now stands one page too early and has to go in again. The
    // others return from the chat straight to the page where they asked.
    if (leaves) await open();
    const answerAtOnce = await wait();
    await ask(page, demo);
    await answerAtOnce();
    await expect(on(page, opens)).toBeVisible();
  });
}

test('what was asked for on one tab doesn’t open above another', async ({ page, demo }) => {
  // The way is a tab alone, so nothing is left for the returned function to do and it is dropped.
  await start(page, demo, { who: technician, way: ['工作台'] });
  const answer = await holdUp(page, 'GET /worker/after-sales');
  const opened = on(page, 'workerAfterSaleDetail');
  await follow(page, '处理售后');
  await openTab(page, '消息');
  await answer();
  await page.waitForTimeout(500);
  await expect(opened).toHaveCount(0);
  // Back on the first tab a new tap does open the page, which shows that the count of zero above
  // wasn't due to a wrong name.
  await openTab(page, '工作台');
  await follow(page, '处理售后');
  await expect(opened).toBeVisible();
});

interface Change extends Errand {
  readonly request: RequestPattern;
  /**
   * The whole text of the toast. Somebody who is elsewhere can't see which form failed, so it
   * names the matter and where to look.
   */
  readonly told: string;
  /** The page stays until there is an answer. */
  readonly stays?: boolean;
}

/** The forms that ask for a code know it by that, and the others show its text. */
const wrongCode = { status: 400, code: 'OTP_INVALID', message: '验证码错误，请重新输入' } as const;

/**
 * Every entry is refused with `wrongCode`, whatever it asks for. Since nothing is changed in the
 * backend, the same errand can be run again in the second round of a test.
 */
const changes: Record<string, Change> = {
  拉黑: {
    way: ['消息', technician.name],
    async ask(page) {
      await page.getByTestId('chatMoreButton').click();
      await page.getByRole('menuitem', { name: '拉黑' }).click();
      await confirm(page, '确认拉黑');
    },
    request: 'PUT /account/blocked-accounts/*',
    told: '黑名单可能未更新，请返回查看',
  },
  移出黑名单: {
    // Puts the technician on the list through the backend, so that there is somebody to remove.
    prepare: (demo) => demo.use(accountBlocks).actions.block(accountIdOf(customer), accountIdOf(technician)),
    way: ['我的', '设置', '黑名单'],
    async ask(page) {
      await press(page, `将${technician.name}移出黑名单`);
      await confirm(page, '确认移除');
    },
    request: 'DELETE /account/blocked-accounts/*',
    told: '黑名单可能未更新，请返回查看',
  },
  撤回优惠券: {
    who: technician,
    way: ['我的', '发券记录'],
    async ask(page) {
      await follow(page, '撤回');
      await confirm(page, '确认撤回');
    },
    request: 'POST /customer/coupons/grants/*/cancel',
    told: '优惠券可能未撤回，请返回查看',
  },
  修改密码: {
    way: ['我的', '设置', '账号与安全', '修改密码'],
    // No code is sent for beforehand: the request is refused whatever is typed here.
    async ask(page) {
      await page.getByTestId('changePasswordCodeField').fill('111111');
      await page.getByTestId('changePasswordNewField').fill('anders2028');
      await page.getByTestId('changePasswordConfirmationField').fill('anders2028');
      await press(page, '确认修改');
    },
    request: 'POST /account/password/change',
    told: '登录密码可能未修改，请返回重试',
  },
  删除动态: {
    who: technician,
    way: ['我的', '我的动态'],
    ask: (page) => actOnPost(page, /^删除动态/),
    request: 'DELETE /account/posts/*',
    told: '动态可能未删除，请返回查看',
  },
  删除评论: {
    // Writes the comment that is deleted later, and `ask` finds it again by its words.
    async prepare(_, page) {
      await openTab(page, '发现');
      await actOnPost(page, /^评论/);
      await page.getByTestId('customerPostCommentInput').fill('路上小心');
      await page.getByTestId('customerPostCommentSend').click();
    },
    way: ['发现', '查看全部 4 条评论'],
    async ask(page) {
      await page.getByTestId('postCommentsSheet').getByText('路上小心').click({ button: 'right' });
      await press(page, '删除评论');
    },
    request: 'DELETE /account/posts/*/comments/*',
    told: '评论可能未删除，请返回查看',
  },
  删除生活照: {
    who: technician,
    way: ['我的', '生活照'],
    async ask(page) {
      await page.getByRole('button', { name: '删除主图' }).press('Enter');
      await confirm(page, '删除');
    },
    request: 'DELETE /worker/profile/gallery/*',
    told: '照片可能未删除，请返回查看',
  },
  取消订单: {
    way: ['我的', '待付款'],
    async ask(page) {
      await follow(page, '取消订单');
      await confirm(page, '确认取消');
    },
    request: 'POST /customer/orders/*/cancel',
    told: '订单可能未取消，请返回订单查看',
  },
  // It is the refund that can't be calculated again, before anything is sent.
  申请售后: {
    prepare: (demo) =>
      demo
        .use(orderStories)
        .actions.create({ service: 'head', bookedAt: -1, startsAt: -600, until: 'complete' }),
    way: ['我的', '申诉退款', '申请退款'],
    button: '提交售后申请',
    // The page asks for the preview while it loads, and `button` waits until that is over. This
    // press asks for it again, and that second request is the one refused.
    ask: (page) => press(page, '提交售后申请'),
    request: 'GET /customer/orders/*/after-sales/refund-preview',
    told: '售后申请可能未提交，请返回订单查看',
  },
  领取优惠券: {
    way: ['消息', technician.name],
    ask: (page) => page.getByRole('button', { name: '立即领取' }).last().click(),
    request: 'POST /customer/coupons/grants/*/claim',
    told: '优惠券可能未领取，请返回查看',
  },
  举报该评价: {
    way: ['技师', technician.name, '用户评价'],
    async ask(page) {
      await follow(page, '更多评价操作');
      await press(page, '举报该评价');
    },
    request: 'POST /customer/reports',
    told: '举报可能未提交，请返回查看',
  },
  清空浏览记录: {
    way: ['我的', '浏览记录'],
    async ask(page) {
      await press(page, '清空');
      await confirm(page, '全部清空');
    },
    request: 'DELETE /customer/workers/view-history',
    told: '浏览记录可能未删除，请返回查看',
  },
  绑定邮箱: {
    way: ['我的', '设置', '账号与安全', '账号绑定', '邮箱'],
    // Sending the code is a request of its own and has to succeed, hence the wait for its notice.
    // The refusal is meant for the binding at the end.
    async ask(page) {
      await page.getByTestId('bindEmailField').fill('lin@example.com');
      await page.getByTestId('bindEmailSend').click();
      await expect(page.getByText('验证码已发送')).toBeVisible();
      await page.getByTestId('bindEmailCode').fill('111111');
      await page.getByTestId('bindEmailSubmit').click();
    },
    request: 'POST /account/email/bind',
    told: '邮箱可能未绑定，请返回查看',
    stays: true,
  },
  绑定微信: {
    way: ['我的', '设置', '账号与安全', '账号绑定', '微信'],
    ask: (page) => press(page, '授权绑定微信'),
    request: 'POST /account/bindings/wechat',
    told: '微信可能未绑定，请返回查看',
    stays: true,
  },
  出行方式: {
    who: technician,
    way: ['工作台', '接单位置'],
    ask: (page) => page.getByTestId('workerTravelModeTAXI').click(),
    request: 'PUT /worker/travel-policy',
    told: '出行设置可能未保存，请返回查看',
    stays: true,
  },
  服务范围: {
    who: technician,
    way: ['工作台', '接单位置'],
    async ask(page) {
      await page.getByTestId('workerServiceRadiusPicker').click();
      await page.getByRole('spinbutton').press('ArrowUp');
      await press(page, '确认');
    },
    request: 'PUT /worker/service-area',
    told: '服务范围可能未保存，请返回查看',
    stays: true,
  },
};

for (const [name, change] of Object.entries(changes)) {
  test(`${name}: whoever is elsewhere when it fails reads what it is about`, async ({ page, demo }) => {
    const { who = customer, ask, request, told, stays } = change;
    const toast = page.getByTestId('toast');
    const open = await start(page, demo, change);
    const goBack = () => page.goBack();
    const goOn = () => goOnToChat(page, demo, who);
    // A page that stays until its answer can't be left by going back, so there only the way to the
    // chat is tried. Elsewhere going back comes first, because it ends where `open` can press the
    // last button again; after the chat nothing more has to be opened.
    for (const leave of stays ? [goOn] : [goBack, goOn]) {
      await open();
      const refuse = await holdUp(page, request, wrongCode);
      await ask(page, demo);
      await leave();
      // Waits until a toast from `ask` or from the round before has gone. Otherwise the same text
      // left over from the first round could pass for the second.
      await expect(toast).toHaveCount(0);
      await refuse();
      await expect(toast).toHaveText(told);
    }
  });
}

test('whoever was signed out elsewhere is still on their page, and reads there why it failed', async ({
  page,
  demo,
}) => {
  const open = await start(page, demo, { way: ['我的', '编辑个人资料'] });
  await open();
  await page.getByTestId('profileDisplayNameField').fill('晓');
  const answer = await holdUp(page, 'PATCH /account/profile');
  // Begun before the press, so that the request can't slip by. The sign-in may end only once the
  // change is on its way, or it wouldn't be the answer to this change that is tested.
  const sent = page.waitForRequest((request) => request.method() === 'PATCH');
  await press(page, '完成');
  await sent;
  demo.use(sessions).actions.endSignIns(customer);
  // Going to the background and coming back makes the app find out about its sign-in while the
  // change is still held up. So the dialog is already there when the answer comes.
  await page.evaluate(() => window.__host?.set({ lifecycle: 'paused' }));
  await page.evaluate(() => window.__host?.set({ lifecycle: 'resumed' }));
  await expect(page.getByRole('dialog', { name: '登录已失效' })).toBeVisible();
  // `holdUp` was given no refusal here: it is the ended sign-in that makes the change fail.
  await answer();
  await expect(page.getByTestId('toast')).toHaveText('登录状态已失效，请重新登录');
});
