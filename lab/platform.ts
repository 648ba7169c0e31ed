/*
 * Builds a bare page of labelled outputs and buttons that try out the database, secure storage,
 * files, lifecycle, back signal and window lock. The outputs come first, and their setters are
 * shared by everything below. What touches stored data waits in one function that runs when the
 * window lock reports that it is held. Buttons go through one wrapper, which shows what their
 * actions throw.
 */
import { errorText } from '#core/errors/error-text.ts';
import { type DatabaseDefinition, databaseKey, openDatabase } from '#platform/database/index.ts';
import { walkThroughFiles } from '#platform/files/files-scenario.ts';
import { files } from '#platform/files/index.ts';
import { host } from '#platform/host/index.ts';
import { followSurroundings } from '#platform/host/surroundings-style.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { findObstacle } from '#platform/support.ts';
import { lockWindow } from '#platform/window-lock.ts';
import { lifecycle } from '#runtime/lifecycle.ts';

// What the phone keeps and says, to see and to touch: write something, reload the page, and it is still there.

const keyName = 'lab.notes.key';
const secretName = 'lab.secret';
const letter = 'lab/letter.txt';

const notes: DatabaseDefinition<{ notes: { id: number | null; text: string } }> = {
  name: 'lab-notes',
  // A function, so the key is looked up in secure storage when the database asks for it, not when
  // this module loads.
  key: () => databaseKey(secureStorage, keyName),
  create: (transaction) =>
    transaction.schema
      .createTable('notes')
      .addColumn('id', 'integer', (column) => column.primaryKey())
      .addColumn('text', 'text', (column) => column.notNull())
      .execute(),
};

const root = document.querySelector('#root') as HTMLElement;
root.style.cssText =
  'display: grid; gap: 12px; padding: calc(16px + var(--safe-top)) 16px 16px; background: #fff; ' +
  'font: calc(16px * var(--text-scale))/1.5 sans-serif';

/**
 * Appends a row at once, so the order of calls is the order on the page. The returned function
 * replaces the whole value and shows it as plain text.
 */
function output(label: string): (text: string) => void {
  const row = document.createElement('div');
  const value = document.createElement('output');
  value.setAttribute('aria-label', label);
  row.append(`${label}：`, value);
  root.append(row);
  return (text) => {
    value.textContent = text;
  };
}

function button(label: string, act: () => unknown): void {
  const element = document.createElement('button');
  element.textContent = label;
  element.style.cssText = 'min-height: 44px; font: inherit';
  element.onclick = async () => {
    // Clears the failure of the previous action, so that what is shown belongs to the latest
    // click.
    showFailure('');
    try {
      // Awaiting covers both kinds of action: a synchronous throw and a rejected promise end up in
      // the same catch.
      await act();
    } catch (error) {
      showFailure(errorText(error, String(error)));
    }
  };
  root.append(element);
}

const showSupport = output('可以运行');
const showWindow = output('窗口');
const showLifecycle = output('前后台');
const showBack = output('返回次数');
const showNotes = output('笔记');
const showCount = output('通知次数');
const showLetter = output('文件');
const showSecret = output('秘密');
const showWalk = output('文件检查');
const showFailure = output('失败');
const field = document.createElement('input');
field.setAttribute('aria-label', '内容');
field.style.cssText = 'min-height: 44px; font: inherit';
root.append(field);

showSupport((await findObstacle()) ?? '是');
await followSurroundings();
// Shows the present state at once, so the output needn't wait for the first change.
showLifecycle(lifecycle.state);
lifecycle.listen(showLifecycle);
let backs = 0;
host.handle('cn.kestrafe.customer/platform', 'back', () => showBack(String(++backs)));

const windowLock = lockWindow();
const followWindow = () => {
  showWindow(windowLock.state);
  // The database is opened from here and not at load, so a window that doesn't hold the lock shows
  // its state and leaves the data alone. The button below asks for the lock.
  if (windowLock.state === 'held') start();
};
windowLock.listen(followWindow);
button('在这里使用', () => windowLock.takeOver());

function start(): void {
  const database = openDatabase(notes);
  // Takes whatever can insert, so the same function serves the database and an open transaction.
  // The null id leaves the numbering to the primary key, and the query below sorts by it.
  const insert = (target: Pick<typeof database, 'insertInto'>, text: string) =>
    target.insertInto('notes').values({ id: null, text }).execute();

  // Counts how often the watcher is called, which makes it visible how many notifications a write
  // causes, for instance two notes in one transaction.
  let received = 0;
  const texts = database.selectFrom('notes').select('text').orderBy('id');
  database.watch(
    texts,
    ({ text }) => text,
    (notes) => {
      showNotes(notes.join('、') || '没有');
      showCount(String(++received));
    },
  );
  button('写入笔记', () => insert(database, field.value));
  button('一次写入两条', () =>
    database.transaction().execute(async (transaction) => {
      // Both inserts must go through the transaction: if the second fails, the first is rolled
      // back too. With 茶 in the field they write 茶一 and 茶二.
      await insert(transaction, `${field.value}一`);
      await insert(transaction, `${field.value}二`);
    }),
  );
  button('关闭数据库', () => database.destroy());
  button('换掉钥匙', async () => {
    // Must be finished before the reload, which would otherwise cut it off. The page then starts
    // with no entry under this name.
    await secureStorage.delete(keyName);
    location.reload();
  });

  // Reads from storage again after each write instead of echoing the field, so the output shows
  // what was really kept.
  const readSecret = async () => showSecret((await secureStorage.read(secretName)) ?? '没有');
  void readSecret();
  button('写入秘密', async () => {
    await secureStorage.write(secretName, field.value);
    await readSecret();
  });

  // A missing file short-circuits to undefined and shows as 没有, whereas an empty file shows an
  // empty text.
  const readLetter = async () => showLetter((await (await files.read(letter))?.text()) ?? '没有');
  void readLetter();
  button('写入文件', async () => {
    await files.write(letter, new Blob([field.value]));
    await readLetter();
  });
  button('检查文件', async () => showWalk(JSON.stringify(await walkThroughFiles(files))));
}
