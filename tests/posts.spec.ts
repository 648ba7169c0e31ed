/*
 * Covers posts, comments, photos and public details from both sides: the technician who submits
 * them and the customer who sees them after a review. Tests start as either person, and some open
 * a second page to be both at once. Approvals, blocks and switched-off features are made directly
 * in the demo, while delayed, lost or refused requests recreate a bad network. Much of this is
 * about timing: what happens to text and pictures when somebody types, leaves or is blocked while
 * a request is under way.
 */
import type { Locator, Page } from '@playwright/test';
import { accountBlocks } from '#demo/areas/account-blocks.ts';
import { clientFeatures } from '#demo/areas/client-features.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { socialContent } from '#demo/areas/social-content.ts';
import { workerProfiles } from '#demo/areas/worker-profiles.ts';
import { workerShowcase } from '#demo/areas/worker-showcase.ts';
import { accountIdOf, people, smsCode } from '#demo/people.ts';
import { type Technician, technicians } from '#demo/world/technicians.ts';
import { expect, test, withMotion } from './fixtures.ts';
import { Hand } from './hand.ts';
import {
  chooseFiles,
  confirm,
  goToWork,
  holdUp,
  inHangzhou,
  letWorkHang,
  on,
  openTab,
  playPhone,
  signIn,
  tabs,
} from './steps.ts';

/**
 * The gap skips the second person; these tests need the first as customer and the third as
 * technician.
 */
const [customer, , technician] = people;

test.beforeEach(({ demo }) => demo.control.takeOver());

/**
 * The phone is set up before the page loads. Visitors that tests open through the browser come
 * through here too: such a page has a context of its own and isn't signed in yet.
 */
async function start(page: Page, person: { phone: string }) {
  await playPhone(page, inHangzhou);
  await page.goto('/');
  await signIn(page, person);
}

async function startWorking(page: Page) {
  await start(page, technician);
  await goToWork(page);
  await openTab(page, '我的');
}

/**
 * Turns names into paths of sample pictures: 'cat' becomes demo/media/posts/cat.webp.
 */
const samples = (...names: readonly string[]) => names.map((name) => `demo/media/posts/${name}.webp`);

/**
 * Gives the point in page coordinates where a finger should land. A box at x 100 that is 40 wide
 * gives 120. Something without a box gives 0, 0.
 */
const middleOf = async (thing: Locator) => {
  const { x = 0, y = 0, width = 0, height = 0 } = (await thing.boundingBox()) ?? {};
  return { x: x + width / 2, y: y + height / 2 };
};

/** Chooses what can be done with a post. */
async function act(page: Page, postId: string, name: RegExp) {
  const row = page.getByTestId(`customerFeedActions_${postId}`);
  await row.getByRole('button', { name: '展开互动操作' }).click();
  // Callers pass the beginning of the name, so a button whose label goes on after it is found as
  // well.
  await row.getByRole('button', { name }).click();
}

test('customers like, comment and report in the feed, once they have a phone number', async ({
  page,
  demo,
}) => {
  await start(page, customer);
  // Signing in needs the number, so it is taken away from the account afterwards. Should the
  // account not be found, the assignment goes to a throwaway object.
  Object.assign(demo.use(sessions).accountNamed(accountIdOf(customer)) ?? {}, { phone: undefined });
  await openTab(page, '发现');
  const engagement = page.getByTestId('customerFeedEngagement_post-1');
  await expect(engagement).toContainText('+33');

  await act(page, 'post-1', /^点赞/);
  // A like needs no phone number. It raises the count from 33 to 34 at once, while the comment
  // below is stopped until a number is bound.
  await expect(engagement).toContainText('+34');

  await act(page, 'post-1', /^评论/);
  await confirm(page, '去绑定');
  await page.getByTestId('bindPhoneField').fill('13900000001');
  await page.getByRole('button', { name: '获取验证码' }).click();
  // A running countdown shows that the code was requested, before it is filled in.
  await expect(page.getByRole('button', { name: /^\d+s 后重发$/ })).toBeDisabled();
  await page.getByTestId('newPhoneCodeField').fill(smsCode);
  await page.getByRole('button', { name: '验证并绑定' }).click();

  // Binding leads straight on to the comment field, without a second tap on 评论.
  await page.getByTestId('customerPostCommentInput').fill(' 路上小心 ');
  // This time the request itself is lost and the comment isn't stored. The one sent afterwards is
  // therefore the only copy.
  demo.control.disturb('POST /account/posts/*/comments', { lose: 'request' });
  await page.getByTestId('customerPostCommentSend').click();
  await expect(page.getByText('暂未确认评论是否发布')).toBeVisible();
  await act(page, 'post-1', /^评论/);
  await expect(page.getByTestId('customerPostCommentInput')).toHaveValue('');
  await page.getByTestId('customerPostCommentInput').fill('路上小心');
  await page.getByTestId('customerPostCommentSend').click();
  await expect(page.getByText('评论已提交，等待人工审核')).toBeVisible();
  // The author sees the comment marked as under review until the platform approves it below.
  await expect(engagement).toContainText('林晓棠：路上小心（审核中）');

  // Others read it once the platform has.
  demo.use(socialContent).actions.approveComments();
  // The count of 4 includes the comment just approved. Had the lost one been stored too, it would
  // be one higher.
  await engagement.getByRole('button', { name: '查看全部 4 条评论' }).click();
  const sheet = page.getByTestId('postCommentsSheet');
  await expect(sheet).toContainText('路上小心');
  await expect(sheet).not.toContainText('审核中');
  await sheet.getByText('路上小心').click({ button: 'right' });
  await page.getByRole('button', { name: '删除评论' }).click();
  await expect(page.getByText('评论已删除')).toBeVisible();
  await expect(sheet).not.toContainText('路上小心');
  await page.goBack();
  await expect(engagement).not.toContainText('路上小心');

  await act(page, 'post-1', /^举报/);
  await page.getByRole('button', { name: '广告诈骗' }).click();
  await expect(page.getByText('举报已提交')).toBeVisible();
  const [report] = demo.control.requests('POST /customer/reports');
  expect(report?.status).toBe(200);
});

test('what somebody writes while a comment is being sent is the next one, also in pinyin', async ({
  page,
  demo,
}) => {
  await start(page, customer);
  await openTab(page, '发现');
  await page.getByTestId('customerFeedAvatar_post-1').click();
  const actions = page.getByTestId('customerPostActions_post-1');
  await actions.getByRole('button', { name: '展开互动操作' }).click();
  await actions.getByRole('button', { name: /^评论/ }).click();
  const field = page.getByTestId('chatComposerInput');
  await expect(field).toBeFocused();
  // Playwright's fill sets finished text. An unfinished pinyin composition needs the browser's
  // debugging protocol.
  const keyboard = await page.context().newCDPSession(page);
  const comments = 'POST /account/posts/*/comments';
  const refuse = { status: 400, code: 'COMMENT_REFUSED', message: '评论含有联系方式' } as const;
  demo.control.disturb(comments, { delayMs: 1000 });
  // The two disturbances are used up in order: the first comment is merely late, the second is
  // late and refused.
  demo.control.disturb(comments, { delayMs: 1000, refuse });

  await field.fill('第一句');
  // First round: 第一句 is sent, 'di' is composed meanwhile, and the answer arrives before 第二句
  // replaces the letters. Second round: 第二句 is sent and refused while the letters for 第三句 are
  // still being composed.
  for (const [next, outcome] of [
    ['第二句', '评论已提交，等待人工审核'],
    ['第三句', refuse.message],
  ] as const) {
    await field.press('Enter');
    await keyboard.send('Input.imeSetComposition', { text: 'di', selectionStart: 2, selectionEnd: 2 });
    await expect(page.getByText(outcome)).toBeVisible();
    // The outcome must leave the field alone during a composition; changing its value then would
    // break off what is being typed.
    await expect(field).toHaveValue('di');
    await keyboard.send('Input.insertText', { text: next });
  }
  // The refused sentence comes back in front of the newer one, but not before the composition has
  // ended. Neither text is lost.
  await expect(field).toHaveValue('第二句\n第三句');
  expect(demo.control.requests(comments).map(({ body }) => body)).toEqual([
    { content: '第一句' },
    { content: '第二句' },
  ]);

  // Whoever has closed the sheet learns of it, too.
  demo.control.disturb(comments, { delayMs: 1000, refuse });
  // Enter sends both lines as one comment. The refusal comes a second later, when the sheet is
  // already closed.
  await field.press('Enter');
  await page.goBack();
  await expect(page.getByText('评论可能未发布，请返回查看')).toBeVisible();
});

test('a technician without a picture is the outline of a person', async ({ page, demo }) => {
  const newcomer = technicians.find(({ photoUrl }) => !photoUrl) as Technician;
  demo.use(socialContent).actions.post(newcomer.accountId, '第一天上班');
  await start(page, customer);
  await openTab(page, '发现');
  // The post was made by the demo during the test, so it is found by its text instead of by an id.
  const post = page.getByTestId(/^customerFeedPost_/).filter({ hasText: '第一天上班' });
  const face = post.getByTestId(/^customerFeedAvatar_/);
  // Used as a pattern inside other locators: face.locator(outline) looks for such a drawing within
  // the face.
  const outline = page.locator('svg[aria-hidden="true"]');
  await expect(face.locator(outline)).toBeVisible();
  await face.click();
  await expect(page.getByTestId('customerWorkerHomeProfileHeader').locator(outline)).toBeVisible();
});

test('a post grows older in an app that stays open', async ({ page, demo }) => {
  // The page's clock has to be replaced before the app starts, or its timers would run on real
  // time and not follow the jump below.
  await page.clock.install();
  await start(page, customer);
  await openTab(page, '发现');
  const row = page.getByTestId('customerFeedActions_post-1');
  await expect(row).toContainText('分钟前');
  // 7,200,000 milliseconds are two hours, the same step the page's clock takes next. Moving one
  // without the other would leave server and app with different ideas of now.
  demo.control.passTime(7_200_000);
  await page.clock.fastForward('02:00:00');
  await expect(row).toContainText('2小时前');
});

// The group exists to limit its setting: motion is switched on for this one test and not for the
// others.
test.describe(() => {
  test.use(withMotion);
  test('whoever wants to see new posts comes to the very top', async ({ page, demo }) => {
    await start(page, customer);
    await openTab(page, '发现');
    const feed = page.getByTestId('customerPostFeed');
    await expect(page.getByTestId('customerFeedPost_post-1')).toBeVisible();
    const top = () => feed.evaluate(({ scrollTop }) => scrollTop);
    const { post } = demo.use(socialContent).actions;
    for (const minutes of [10, 20, 30]) {
      await page.mouse.move(180, 500);
      // Eighteen turns of 96 make 1728, just over the 1700 that is waited for, so nearly the whole
      // way must have arrived.
      for (let turn = 0; turn < 18; turn++) await page.mouse.wheel(0, 96);
      await expect.poll(top).toBeGreaterThan(1700);
      // Higher than rows are before they are measured.
      for (const name of ['早', '中', '晚']) post(accountIdOf(technician), name.repeat(120));
      // The offsets grow from 10 to 30 minutes, so the page finds itself later in each round than
      // in the one before.
      await page.clock.setFixedTime(Date.now() + minutes * 60_000);
      await openTab(page, '消息');
      await openTab(page, '发现');
      await page.getByText('有 3 条新动态').click();
      await expect.poll(top).toBe(0);
      // Rows that are measured now don't push it down again.
      const pushed = await feed.evaluate(async (view) => {
        // Watches up to twenty frames and stops at the first one that isn't at the top. A result
        // of 0 means that the list stayed put throughout; a single look could miss a late shift.
        for (let frame = 0; frame < 20 && view.scrollTop === 0; frame++)
          await new Promise(requestAnimationFrame);
        return view.scrollTop;
      });
      expect(pushed).toBe(0);
    }
  });
});

test('a technician posts nine pictures over a bad network, and customers see them after the review', async ({
  page,
  demo,
  browser,
}) => {
  await startWorking(page);
  await page.getByRole('button', { name: '我的动态' }).click();
  await page.getByTestId('createPostButton').click();
  const names = ['cat', 'dog', 'gift', 'cake', 'herbs', 'noodles', 'sunrise', 'studying', 'moxa'];
  await chooseFiles(page, '从相册选择', samples(...names));
  // Nine is the limit, so the tile for adding more has to disappear.
  await expect(page.getByText('最多 9 张，已选择 9 张')).toBeVisible();
  await expect(page.getByTestId('addPostPicture')).toBeHidden();

  // The first picture goes to the fifth place.
  const pictures = page.locator('[data-testid^="postPicture_"] img');
  // The addresses of the images serve as their identity, which shows the order without relying on
  // the numbered places.
  const sources = () =>
    pictures.evaluateAll((images) => images.map((image) => (image as HTMLImageElement).src));
  const before = await sources();
  const from = await middleOf(page.getByTestId('postPicture_0'));
  const to = await middleOf(page.getByTestId('postPicture_4'));
  const hand = await Hand.on(page);
  await hand.down(from);
  // The picture must have been picked up before the hand moves; a move that comes too early could
  // count as something else, such as scrolling.
  await expect(page.getByTestId('postPicture_0')).not.toHaveCSS('transform', 'none');
  // The hand moves by a distance, not to a point, hence the difference between both middles.
  await hand.move({ x: to.x - from.x, y: to.y - from.y });
  await hand.up();
  const [first, ...others] = before;
  // Pictures a to i become b, c, d, e, a, f, g, h, i: the four in between move up and the rest
  // stay.
  await expect.poll(sources).toEqual([...others.slice(0, 4), first, ...others.slice(4)]);

  // A click right after the picture was let go still counts as part of that.
  await expect(async () => {
    await page.getByTestId('submitPostButton').click();
    await expect(page.getByText('请填写动态内容')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await page.getByTestId('postPicture_0').press('Enter');
  const preview = on(page, 'postImagePreview');
  const place = await preview.getByRole('heading', { name: '1/9' }).boundingBox();
  const picture = await preview.getByRole('img', { name: '第 1 张图片，共 9 张' }).boundingBox();
  // The picture begins exactly where the heading ends, neither beneath it nor with a gap. A
  // missing heading gives NaN and fails the comparison.
  expect(picture?.y).toBe(Number(place?.y) + Number(place?.height));
  await page.goBack();
  await expect(preview).toHaveCount(0);
  await page.getByTestId('postContentField').fill('从早到晚的九张照片');
  demo.control.disturb('POST /account/posts', { lose: 'request' });
  await page.getByTestId('submitPostButton').click();
  await expect(page.getByText('暂未确认是否成功')).toBeVisible();
  // After a lost request the form keeps its text and its nine pictures, so the technician can
  // simply press again.
  await expect(page.getByTestId('postContentField')).toHaveValue('从早到晚的九张照片');
  await expect(pictures).toHaveCount(9);
  // This time it arrives, but nobody hears of it.
  demo.control.disturb('POST /account/posts', { lose: 'answer' });
  await page.getByTestId('submitPostButton').click();
  await expect(page.getByText('动态已提交审核')).toBeVisible();
  const newest = page.locator('[data-testid^="accountPostSurface_"]').first();
  await expect(newest).toContainText('审核中');
  await expect(newest.getByRole('button', { name: /^查看第/ })).toHaveCount(9);
  // Two requests in all: the lost one and the one that arrived. The lost answer led to no third.
  expect(demo.control.requests('POST /account/posts')).toHaveLength(2);

  const visitor = await browser.newPage();
  await start(visitor, customer);
  await openTab(visitor, '发现');
  const post = visitor.locator('[data-testid^="customerFeedPost_"]', { hasText: '从早到晚的九张照片' });
  // Waiting for another post first proves that the feed has loaded; otherwise the new one would be
  // hidden merely because nothing is there yet.
  await expect(visitor.getByTestId('customerFeedPost_post-1')).toBeVisible();
  await expect(post).toBeHidden();
  demo.use(socialContent).actions.approve(accountIdOf(technician));
  demo.control.passTime(61_000);
  await visitor.reload();
  await openTab(visitor, '发现');
  await expect(post.getByRole('button', { name: /^查看第/ })).toHaveCount(9);
  await visitor.close();
});

test('whoever leaves a post while it is sent learns that it was refused', async ({ page, demo }) => {
  await startWorking(page);
  await page.getByRole('button', { name: '我的动态' }).click();
  // Ends on the form for a new post with one picture chosen, ready for text.
  const choose = async () => {
    await page.getByTestId('createPostButton').click();
    await chooseFiles(page, '从相册选择', samples('cat'));
  };
  await choose();
  await page.getByTestId('postContentField').fill('一只猫');
  // The second before the refusal is the time in which the technician goes back.
  demo.control.disturb('POST /account/posts', {
    delayMs: 1000,
    refuse: { status: 400, code: 'POST_REFUSED', message: '内容含有联系方式' },
  });
  await page.getByTestId('submitPostButton').click();
  await page.goBack();
  await expect(page.getByText('动态可能未提交，请返回查看')).toBeVisible();
  await choose();
  // The refused text isn't carried over into the next post.
  await expect(page.getByTestId('postContentField')).toHaveValue('');

  // Large pictures take seconds to be made ready.
  await page.goBack();
  // Has to be in place before the picture is chosen. The preparation then doesn't finish, and the
  // busy state can be seen for certain.
  await letWorkHang(page);
  await choose();
  await expect(page.getByTestId('createPostButton')).toHaveAttribute('aria-busy', 'true');
});

test('who is blocked is gone from the feed at once, and everywhere', async ({ page }) => {
  await start(page, customer);
  await openTab(page, '发现');
  const post = page.getByTestId('customerFeedPost_post-1');
  await page.getByTestId('customerFeedAvatar_post-1').click();
  // Following comes first, so the block has to work on somebody the customer follows as well.
  await page.getByTestId('customerWorkerHomeFollow').click();
  await page.getByTestId('customerWorkerHomeMore').click();
  await page.getByRole('button', { name: '拉黑该用户' }).click();
  await confirm(page, '确认拉黑');
  await expect(page.getByTestId('toast')).toHaveText('已拉黑该用户');
  await expect(page.getByTestId('customerWorkerHomeProfileHeader')).toBeHidden();
  await page.goBack();
  // Another post must be visible before the missing one is checked, as an empty feed would pass
  // too.
  await expect(page.getByTestId('customerFeedPost_post-2')).toBeVisible();
  await expect(post).toBeHidden();

  await openTab(page, '我的');
  await page.getByRole('button', { name: '设置' }).first().click();
  await page.getByRole('button', { name: '黑名单' }).click();
  await page.getByRole('button', { name: '将沈知夏移出黑名单' }).click();
  await confirm(page, '确认移除');
  await expect(page.getByText('已移出黑名单')).toBeVisible();
  await page.goBack();
  // The second step back waits until the blocked list has gone.
  await expect(on(page, 'blockedAccounts')).toHaveCount(0);
  await page.goBack();
  await openTab(page, '发现');
  await expect(post).toBeVisible();
});

test('somebody who is blocked while a technician’s page opens is kept from all of it', async ({
  page,
  demo,
}) => {
  const posts = 'GET /account/profiles/*/posts';
  const refuse = { status: 403, code: 'ACCOUNT_INTERACTION_BLOCKED', message: '双方暂不可互动' } as const;
  await start(page, customer);
  await openTab(page, '发现');
  // The refusal holds for one request and is set up just before the page that asks for the posts.
  // It is set again below for the other way in.
  demo.control.disturb(posts, { refuse });
  await page.getByTestId('customerFeedAvatar_post-1').click();
  await expect(on(page, 'accountHome').getByText('双方暂不可互动')).toBeVisible();
  await page.goBack();

  await openTab(page, '技师');
  const [{ accountId, name }] = technicians as [Technician];
  const open = () =>
    page
      .getByTestId(/^workerCard_/)
      .getByRole('button', { name })
      .first()
      .click();
  demo.control.disturb(posts, { refuse });
  await open();
  await expect(page.getByRole('button', { name: '暂不可互动' })).toBeDisabled();
  await expect(page.getByText('暂不可查看')).toBeVisible();
  await page.goBack();

  // The order matters: both answers are held, the page opens on a homepage that knows of no block,
  // the block is made, and then the answers are let go. The page must correct what it already
  // shows.
  await test.step('by their own other phone, and then unblocks her here', async () => {
    const answerPosts = await holdUp(page, posts);
    const answerRelationship = await holdUp(page, 'GET /account/blocked-accounts/*/relationship');
    // The waiting starts together with the click, so a quick response can't slip past it.
    await Promise.all([page.waitForResponse(/\/homepage$/), open()]);
    demo.use(accountBlocks).actions.block(accountIdOf(customer), accountId);
    await answerPosts();
    await answerRelationship();
    await expect(page.getByRole('button', { name: '已拉黑' })).toBeDisabled();
    await page.getByTestId('workerDetailMoreButton').click();
    // The posts are held once more so that the button for asking has to recover without them. They
    // are let go afterwards and must then appear.
    const answerAnew = await holdUp(page, posts);
    await page.getByRole('menuitem', { name: '取消拉黑' }).click();
    await expect(page.getByRole('button', { name: '咨询' })).toBeEnabled();
    await answerAnew();
    await expect(page.getByTestId(/^workerDynamicPreviewCard_/).first()).toBeVisible();
    await page.goBack();
  });

  await test.step('posts that are switched off aren’t asked for', async () => {
    demo.use(clientFeatures).actions.switch('posts', false);
    await expect(tabs(page).getByRole('button')).toHaveText(['首页', '技师', /消息$/, '我的']);
    // Earlier steps asked for posts too, so the number is compared with the count before opening
    // instead of with zero.
    const asked = demo.control.requests(posts).length;
    await Promise.all([page.waitForResponse(/\/homepage$/), open()]);
    await expect(page.getByRole('button', { name: '咨询' })).toBeEnabled();
    expect(demo.control.requests(posts).length).toBe(asked);
  });
});

test('photos and details of a technician show to customers after their review', async ({
  page,
  demo,
  browser,
}) => {
  await startWorking(page);
  await page.getByRole('button', { name: '生活照' }).click();
  const rows = page.locator('[data-testid^="galleryPhoto_"]');
  await expect(rows).toHaveCount(4);
  await chooseFiles(page, page.getByTestId('uploadGalleryButton'), samples('woman-03-street', 'cat'));
  await expect(page.getByText('2 张照片已提交审核')).toBeVisible();
  // Four photos and two new ones make six; index 5 is the last row.
  await expect(rows.nth(5)).toContainText('审核中');

  const handles = page.getByRole('button', { name: '拖动排序' });
  const from = await middleOf(handles.nth(5));
  const to = await middleOf(handles.nth(0));
  const hand = await Hand.on(page);
  // Saving the order takes three seconds, long enough to leave the page and return while it still
  // runs.
  demo.control.disturb('PATCH /worker/profile/gallery/order', { delayMs: 3000 });
  // The last photo is dragged straight up by its handle to the first place, so x stays 0.
  await hand.place(from, { x: 0, y: to.y - from.y });
  await expect(rows.nth(0)).toContainText('审核中');
  // Whoever comes back meanwhile can't choose photos that would never be sent.
  await page.goBack();
  await page.getByRole('button', { name: '生活照' }).click();
  // Uploading is blocked while the order is still being saved and opens again by itself once that
  // is done.
  await expect(page.getByTestId('uploadGalleryButton')).toBeDisabled();
  await expect(page.getByTestId('uploadGalleryButton')).toBeEnabled();
  await page.goBack();

  await page.getByRole('button', { name: '编辑个人资料' }).click();
  const introduction = page.getByLabel('介绍');
  // Whoever goes back without sending it has changed their mind.
  await introduction.fill('热爱这份工作的第八年。');
  await page.goBack();
  await page.getByRole('button', { name: '编辑个人资料' }).click();
  await expect(introduction).not.toHaveValue('热爱这份工作的第八年。');
  await introduction.fill('热爱这份工作的第九年。');
  // People can leave while it is sent.
  demo.control.disturb('POST /worker/profile/public-profile-change', {
    delayMs: 1000,
    refuse: { status: 422, code: 'WORDING', message: '介绍含有敏感词' },
  });
  await page.getByTestId('submitPublicProfileButton').click();
  await page.goBack();
  await expect(page.getByText('公开资料可能未提交，请返回查看')).toBeVisible();
  await page.getByRole('button', { name: '编辑个人资料' }).click();
  await introduction.fill('热爱这份工作的第九年。');
  await page.getByTestId('submitPublicProfileButton').click();
  await expect(page.getByText('完整公开资料审核中')).toBeVisible();

  const showcase = demo.use(workerShowcase).actions;
  const visitor = await browser.newPage();
  await start(visitor, customer);
  const open = async () => {
    await openTab(visitor, '技师');
    await visitor.getByPlaceholder(/搜索/).first().fill(technician.name);
    await visitor.getByRole('button', { name: technician.name, exact: true }).click();
  };
  await open();
  // Before the approval customers still get the old introduction. This must be checked ahead of
  // the next step, which makes the new one public.
  await expect(visitor.getByTestId('workerDetail')).not.toContainText('第九年');
  showcase.approve(accountIdOf(technician));
  await visitor.reload();
  await open();
  await expect(visitor.getByTestId('workerDetail')).toContainText('热爱这份工作的第九年。');
  await visitor.close();
});

test('public details that were submitted give way to newer ones from another phone, and to nothing else', async ({
  page,
  demo,
}) => {
  const id = accountIdOf(technician);
  // Reads the demo's current state at each call, so the same function can be asked again after
  // every submission. Without a review under way it gives undefined.
  const proposed = () =>
    demo.use(workerProfiles).applicantOf({ id, phone: technician.phone }).profile.publicProfileReview
      ?.proposedDetails;
  await startWorking(page);
  // Begun before the click so the request can't be missed. The promise is kept until later, when
  // its address and sign-in header are used to act as a second phone.
  const asking = page.waitForRequest('**/worker/profile');
  await page.getByRole('button', { name: '编辑个人资料' }).click();
  const introduction = page.getByRole('textbox', { name: '介绍' });
  const height = page.getByRole('textbox', { name: '身高' });
  const weight = page.getByRole('textbox', { name: '体重' });
  const submit = async () => {
    await page.getByTestId('submitPublicProfileButton').click();
    await expect(page.getByText('公开资料已提交审核')).toBeVisible();
    // Waiting for the message to go keeps the next submission from being confirmed by the one
    // before.
    await expect(page.getByText('公开资料已提交审核')).toBeHidden();
  };

  await introduction.fill('第一份介绍');
  await height.fill('');
  // What shows it can't be loaded.
  await page.route('**/worker/profile/onboarding/**', (route) => route.abort('internetdisconnected'));
  await submit();
  await expect(introduction).toHaveValue('第一份介绍');
  await page.unroute('**/worker/profile/onboarding/**');
  await weight.fill('52');
  await submit();
  await expect(height).toHaveValue('');
  // The emptied height is sent as null, not as zero or an empty text, and the weight typed as '52'
  // arrives as a number.
  expect(proposed()).toMatchObject({ introduction: '第一份介绍', heightCm: null, weightKg: 52 });

  demo.use(workerShowcase).actions.reject(id, '介绍含有敏感词');
  await expect(page.getByText('介绍含有敏感词')).toBeVisible();
  await expect(introduction).toHaveValue('第一份介绍');
  // After a rejection the same details can be submitted again unchanged; the form hasn't dropped
  // them.
  await submit();
  expect(proposed()).toMatchObject({ introduction: '第一份介绍', weightKg: 52 });

  const { authorization = '' } = (await asking).headers();
  // Copies the details under review and changes the introduction alone, so whatever else differs
  // later comes from this page.
  const newer = { ...(proposed() as object), introduction: '第二份介绍' };
  await page.request.post(`${(await asking).url()}/public-profile-change`, {
    headers: { authorization },
    data: newer,
  });
  await expect(introduction).toHaveValue('第二份介绍');
  await weight.fill('53');
  // Half a second of delay leaves room to change the field while 53 is on its way.
  demo.control.disturb('POST /worker/profile/public-profile-change', { delayMs: 500 });
  await page.getByTestId('submitPublicProfileButton').click();
  // The keyboard hands over its last letters late.
  await page.getByLabel('体重').evaluate((field: HTMLInputElement) => {
    // Replaces both digits of 53 directly in the field. Setting the text this way fires no event,
    // so the input event is sent by hand for the app to notice.
    field.setRangeText('54', 0, 2);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  });
  await expect(page.getByText('公开资料已提交审核')).toBeVisible();
  expect(proposed()).toMatchObject({ introduction: '第二份介绍', weightKg: 53 });
  await expect(introduction).toHaveValue('第二份介绍');
  // The server has 53, yet the field keeps 54: the answer to a submission must not overwrite what
  // was typed after it.
  await expect(weight).toHaveValue('54');
});
