/*
 * Fills a phone with what a customer or a technician leaves while using the app, signs out, and
 * compares everything still stored with a list of what may stay. `listKept` and `listTables` turn
 * each kind of storage into names of one form, and `hasToGo` takes away the permitted ones.
 * Anything unknown counts as left behind, so whatever the app newly stores fails here until it is
 * cleared or listed. The names have to be read in the app before `listTables` leaves it for
 * another page.
 */
import type { Page } from '@playwright/test';
import { accountIdOf, people } from '#demo/people.ts';
import { expect, test } from './fixtures.ts';
import {
  chooseFiles,
  goToWork,
  inHangzhou,
  on,
  openTab,
  openWorkerPicker,
  playPhone,
  press,
  sendFiles,
  signIn,
  signOut,
  write,
} from './steps.ts';

const [customer, , technician] = people;

/** Whatever else the app stores has to go with the account. */
const mayStay = [
  // The phone's own.
  'localStorage host.privacyConsent',
  'secure-storage/keys key',
  'secure-storage/values device.installationId',
  'secure-storage/values home_last_location_v1',
  // Lists that are the same for everybody.
  'files/public-home',
  // The address around which the home was looking, and the side of the app that showed.
  /^secure-storage\/values (home_query_address_v2_|app\.lastMode\.)account-\d+$/,
  // The databases themselves, but of what they hold only the orders, and how far the chat with the staff was fetched.
  /^databases\/corvane_(chat|orders|discovery)$/,
  /^secure-storage\/values (chat|orders)\.database\.encryption-key\.v1$/,
  /^table corvane_orders\/cached_order(s|_pages)$/,
  /^table corvane_chat\/(support_chat_sync_states|sqlite_sequence)$/,
];

/**
 * Plain names have to match in full and patterns are tested. “files/public-home” drops out, while
 * “secure-storage/values auth.session.v2” remains and has to go.
 */
const hasToGo = (kept: readonly string[]) =>
  kept.filter(
    (name) => !mayStay.some((known) => (known instanceof RegExp ? known.test(name) : known === name)),
  );

/** The folders of files, the databases, the caches, and each key of the browser's storages. */
async function listKept() {
  // A set, because many files shorten to the same name. The function is sent to the browser as a
  // whole, so its helpers have to be defined inside it.
  const kept = new Set<string>();
  const visit = async (folder: FileSystemDirectoryHandle, path: readonly string[]) => {
    for await (const [name, entry] of folder.entries()) {
      const place = [...path, name];
      // Names are cut to two parts: a file at files/temporary/a/b is kept as “files/temporary”.
      // Folders without any file in them add nothing.
      if (entry instanceof FileSystemDirectoryHandle) await visit(entry, place);
      else kept.add(place.slice(0, 2).join('/'));
    }
  };
  await visit(await navigator.storage.getDirectory(), []);
  const resultOf = <T>(request: IDBRequest<T>) =>
    new Promise<T>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  for (const { name = '' } of await indexedDB.databases()) {
    // The name comes from the browser's own list and no version is given, so this opens the
    // database as it is and doesn't upgrade it.
    const database = await resultOf(indexedDB.open(name));
    for (const store of database.objectStoreNames) {
      const keys = await resultOf(database.transaction(store).objectStore(store).getAllKeys());
      // Gives names such as “secure-storage/values chat.emoji.recent”: the database, the store and
      // then the key. A store without keys adds nothing.
      for (const key of keys) kept.add(`${name}/${store} ${key}`);
    }
    // An open connection would block the app when it wants to delete or upgrade the database.
    database.close();
  }
  for (const name of await caches.keys()) kept.add(`cache ${name}`);
  for (const name of Object.keys(localStorage)) kept.add(`localStorage ${name}`);
  for (const name of Object.keys(sessionStorage)) kept.add(`sessionStorage ${name}`);
  // A page can't see cookies marked HttpOnly, so those wouldn't be listed.
  if (document.cookie) kept.add(`cookie ${document.cookie}`);
  return [...kept];
}

/** The tables that have rows. */
async function listTables(page: Page) {
  await page.goto('/lab/databases.html');
  const tables = page.getByRole('status');
  // The page fills in its status after loading, so reading it at once could give an empty text.
  await expect(tables).not.toBeEmpty();
  return ((await tables.textContent()) ?? '').split('\n').map((name) => `table ${name}`);
}

/** Whether any file holds this text as it is. */
const isLegible = (page: Page, text: string) =>
  page.evaluate(async (text) => {
    // Goes through all folders and stops at the first hit. Files are decoded as text, so words
    // that are encrypted or compressed aren't found, which is what the caller wants to see.
    const search = async (folder: FileSystemDirectoryHandle): Promise<boolean> => {
      for await (const entry of folder.values()) {
        const isFound =
          entry instanceof FileSystemDirectoryHandle
            ? await search(entry)
            : (await (await (entry as FileSystemFileHandle).getFile()).text()).includes(text);
        if (isFound) return true;
      }
      return false;
    };
    return search(await navigator.storage.getDirectory());
  }, text);

const start = async (page: Page, person: { phone: string }) => {
  await playPhone(page, inHangzhou);
  await page.goto('/');
  await signIn(page, person);
};

const cat = 'demo/media/posts/cat.webp';

/** First it has to be there, or nothing would have to go. */
async function expectToLeaveNothing(page: Page, stored: readonly string[]) {
  // Polls, because storing can lag behind what the page shows. Other names may be there too, but
  // each expected one has to be, which proves that the check after signing out has something to
  // find.
  await expect
    .poll(async () => hasToGo(await page.evaluate(listKept)))
    .toEqual(expect.arrayContaining([...stored]));
  await signOut(page);
  await expect(page.getByTestId('passwordLoginButton')).toBeVisible();
  // Looked up once and without waiting: when the login button shows, everything has to be gone
  // already.
  expect(hasToGo(await page.evaluate(listKept))).toEqual([]);
  // Comes last because it leaves the app. Tables are looked at separately, since `listKept` sees a
  // database file only as one name.
  expect(hasToGo(await listTables(page))).toEqual([]);
}

test('a customer who signs out leaves nothing but what may stay', async ({ page, demo }) => {
  demo.control.takeOver();
  await start(page, customer);
  await openTab(page, '技师');
  await page.getByPlaceholder('搜索技师或服务').fill('推拿');
  await openTab(page, '发现');
  await expect(page.getByTestId('customerFeedPost_post-1')).toBeVisible();

  await test.step('chats, with what was begun there', async () => {
    await openTab(page, '消息');
    await page.getByTestId('messagesInbox').getByText(technician.name, { exact: true }).click();
    await write(page, '好的');
    // Written but not sent, so that a draft is stored besides the sent message.
    await page.getByTestId('chatComposerInput').fill('还有一件事');
    await page.goBack();
    await openTab(page, '我的');
    await page.getByTestId('customerSupportChatTool').click();
    await page.getByTestId('chatComposerEmoji').click();
    await page.getByTestId('chatEmoji:smileys:0').click();
    await page.getByTestId('chatComposerEmojiSend').click();
    await sendFiles(page, cat);
    await page.goBack();
  });

  await test.step('a booking whose outcome nobody knows', async () => {
    await openTab(page, '首页');
    await page.getByRole('button', { name: '中式全身推拿' }).click();
    await openWorkerPicker(page);
    await on(page, 'workerPicker').getByRole('button', { name: '选择' }).first().click();
    await expect(page.getByTestId('bookingFareDetailsRow')).toContainText('¥');
    // Two answers are lost, so a second try by the app doesn't settle the matter either, and the
    // booking has to be remembered as undecided.
    for (const _ of ['first', 'second']) demo.control.disturb('POST /customer/orders', { lose: 'answer' });
    await page.getByTestId('bookingSubmitButton').click();
    await page.getByTestId('confirmContinuePayment').click();
    await expect(page.getByText('暂未确认是否成功，请稍后重试')).toBeVisible();
    await page.goBack();
  });

  const accountId = accountIdOf(customer);
  await expectToLeaveNothing(page, [
    'files/conversation-outbox',
    'files/support-chat',
    'secure-storage/values auth.session.v2',
    'secure-storage/values chat.emoji.recent',
    `secure-storage/values chat.unsent.${accountId}`,
    `secure-storage/values journal.${accountId}`,
  ]);
  // The feed's database isn't encrypted.
  expect(await isLegible(page, 'post-1')).toBe(false);
});

test('so does a technician', async ({ page }) => {
  await start(page, technician);
  await goToWork(page);
  await openTab(page, '订单');
  await expect(page.getByTestId('order-details-tap-region').first()).toBeVisible();
  await openTab(page, '我的');
  await press(page, '我的动态');
  await page.getByTestId('createPostButton').click();
  await chooseFiles(page, '从相册选择', cat);
  await page.getByTestId('postContentField').fill('一只猫');
  await page.getByTestId('submitPostButton').click();
  // Waits for the post to be accepted before going on, so that its picture has really passed
  // through the phone's storage.
  await expect(page.getByText('动态已提交审核')).toBeVisible();
  await page.goBack();
  await press(page, '生活照');
  await chooseFiles(page, page.getByTestId('uploadGalleryButton'), cat);
  await expect(page.getByTestId(/^galleryPhoto_/).first()).toBeVisible();
  await page.goBack();
  // The pictures chosen above fill other places than a customer's chats do: the image cache, the
  // media folder and the temporary files.
  await expectToLeaveNothing(page, ['cache images', 'files/corvane-media', 'files/temporary']);
});
