import { expect, test, vi } from 'vitest';
import { signInProvider } from '#core/session/while-signed-in.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, type Form, override } from '#runtime/providers/index.ts';
import { draftsProvider } from '#shared/application/drafts.ts';
import { ChatTextController, keptTexts } from './chat-text-controller.ts';

vi.mock('#platform/secure-storage/index.ts', async (original) => {
  const module = await original<typeof import('#platform/secure-storage/index.ts')>();
  return { ...module, secureStorage: module.memorySecureStorage() };
});
vi.mock('#platform/files/index.ts', async (original) => {
  const module = await original<typeof import('#platform/files/index.ts')>();
  return { ...module, files: module.memoryFiles() };
});

/** The ids of the messages that are stored. */
const written = new Set<string>();
const textProvider = keptTexts({ isWritten: async (_ref, _conversationId, id) => written.has(id) });

function openChat(conversationId: string, accountId = 'me') {
  const container = new Container([override(signInProvider, { accountId })]);
  return container.read(textProvider(conversationId));
}

/** Each try is another start of the app. */
const findAgain = (conversationId: string, text: string, accountId?: string) =>
  vi.waitFor(async () => {
    const chat = openChat(conversationId, accountId);
    await vi.waitFor(() => expect(chat.text).toBe(text), { timeout: 100, interval: 5 });
  });

test('what is being written is there again after the app was killed, in its chat and for its author', async () => {
  const text = openChat('one');
  text.text = '明天晚上有空吗';
  await findAgain('one', '明天晚上有空吗');
  openChat('two').text = '你好';
  await findAgain('two', '你好');
  await findAgain('one', '明天晚上有空吗');

  const [ofSomebodyElse, later] = [openChat('one', 'she'), openChat('one')];
  await vi.waitFor(() => expect(later.text).toBe('明天晚上有空吗'));
  expect(ofSomebodyElse.text).toBe('');
  let store = (_isStored: boolean) => {};
  void later.handOver(
    () =>
      new Promise((resolve) => {
        store = resolve;
      }),
  );
  expect(later.text).toBe('');
  await findAgain('one', '明天晚上有空吗');
  store(true);
  await vi.waitFor(async () => {
    const [sent, other] = [openChat('one'), openChat('two')];
    await vi.waitFor(() => expect(other.text).toBe('你好'), { timeout: 100, interval: 5 });
    expect(sent.text).toBe('');
  });
});

test('texts that were sent one right after the other are all there if the app is killed, or they can’t be stored', async () => {
  const text = openChat('quick');
  const fail: (() => void)[] = [];
  for (const written of ['到楼下了', '门开着吗']) {
    text.text = written;
    // They press the button in the middle of a word.
    text.composition.onCompositionStart();
    void text.handOver(() => new Promise((resolve) => fail.push(() => resolve(false))));
  }
  text.text = '我';
  await findAgain('quick', '到楼下了\n门开着吗\n我');
  for (const end of fail) end();
  await vi.waitFor(() => expect(text.text).toBe('到楼下了\n门开着吗\n我'));
});

test('what is written after a message is kept like the first', async () => {
  const text = openChat('five');
  for (const message of ['到楼下了', '电梯坏了', '门禁密码是']) {
    text.text = message;
    await findAgain('five', message);
    await text.handOver(async () => true);
    await findAgain('five', '');
  }
});

test('a text that the app could still store before it was killed doesn’t stand in the field again', async () => {
  const text = openChat('killed');
  text.text = '我到了';
  await findAgain('killed', '我到了');
  void text.handOver((_, id) => {
    written.add(id);
    return new Promise(() => {});
  });
  text.text = '在门口';
  // An earlier look would end what is being kept.
  await vi.waitFor(async () => expect(await secureStorage.read('drafts.me')).toContain('在门口'));
  await findAgain('killed', '在门口');
});

test('texts in two chats that change at the same moment are both kept', async () => {
  const container = new Container([override(signInProvider, { accountId: 'both' })]);
  const texts = { one: '稍等', two: '到楼下了' };
  for (const [id, text] of Object.entries(texts)) container.read(textProvider(id)).text = text;
  for (const [id, text] of Object.entries(texts)) await findAgain(id, text, 'both');
});

test('a comment that got no answer leaves its field when it turns out to have arrived, also after a restart', async () => {
  const text = openChat('post');
  text.text = '路上小心';
  let sent: Form | undefined;
  const sending = text.send(async (_, form) => {
    sent = form;
    throw new Error('no answer');
  });
  await expect(sending).rejects.toThrow('no answer');
  await findAgain('post', '路上小心');
  const later = new Container([override(signInProvider, { accountId: 'me' })]);
  const field = later.read(textProvider('post'));
  await vi.waitFor(() => expect(field.text).toBe('路上小心'));
  await later.read(draftsProvider)?.found(sent as Form);
  expect(field.text).toBe('');
  field.text = '路上小心';
  await field.send(async (_, form) => expect(form?.id).not.toBe(sent?.id));
});

test('what is written while a comment is being sent is the next one, and what was not sent comes back before it', async () => {
  const text = new ChatTextController();
  const sent: string[] = [];
  const send = (answer: Promise<void>) =>
    text.send(async (comment) => {
      sent.push(comment);
      await answer;
    });
  const [first, second] = [pendingAnswer<void>(), pendingAnswer<void>()];
  text.text = '第一句';
  const sending = send(first.promise);
  text.text = '第二句';
  first.resolve();
  await sending;
  const refused = send(second.promise);
  // Half a word is being put together: whoever writes into the field then leaves its letters there.
  text.composition.onCompositionStart();
  const field = { value: 'di san', setSelectionRange() {} } as unknown as HTMLTextAreaElement;
  text.attach(field);
  field.value = 'di san';
  text.changed();
  second.reject(new Error('refused'));
  await expect(refused).rejects.toThrow('refused');
  expect(field.value).toBe('di san');
  field.value = '第三句';
  text.changed();
  text.composition.onCompositionEnd();
  expect(field.value).toBe('第二句\n第三句');
  expect(sent).toEqual(['第一句', '第二句']);
});

test('a chat that is open twice can be written in on the upper page, and then on the lower one', () => {
  const text = new ChatTextController();
  const [lower, upper] = [1, 2].map(() => ({ value: '', setSelectionRange() {} }) as unknown) as [
    HTMLTextAreaElement,
    HTMLTextAreaElement,
  ];
  text.attach(lower);
  const close = text.attach(upper);
  upper.value = '到了';
  text.changed();
  close();
  expect(lower.value).toBe('到了');
  lower.value = '到了吗';
  text.changed();
  expect(text.text).toBe('到了吗');
});
