// @vitest-environment happy-dom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { beforeEach, expect, type Mock, test, vi } from 'vitest';
import { memoryFiles } from '#platform/files/index.ts';
import { memorySecureStorage, type SecureStorage } from '#platform/secure-storage/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, DroppedRun, OvertakenRun, ProviderScope } from '#runtime/providers/index.ts';
import { type Draft, Drafts } from './drafts.ts';
import { useDraft } from './use-draft.ts';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

const blank = { text: '', height: '170' };
type Content = typeof blank;

type Form = ReturnType<typeof useDraft<Content>>;

interface FormPageProps {
  draft: Draft<Content>;
  onArrived: () => void;
  onDrawn: (form: Form) => void;
}

function FormPage({ draft, onArrived, onDrawn }: FormPageProps) {
  onDrawn(useDraft(draft, onArrived));
  return null;
}

async function open(draft: Draft<Content>) {
  const page = { onArrived: vi.fn<() => void>() } as { form: Form; onArrived: Mock<() => void> };
  const draw = (form: Form) => {
    page.form = form;
  };
  await act(async () =>
    createRoot(document.createElement('div')).render(
      <ProviderScope container={new Container()}>
        <FormPage draft={draft} onArrived={page.onArrived} onDrawn={draw} />
      </ProviderScope>,
    ),
  );
  return page;
}

let storage: SecureStorage;
let draft: Draft<Content>;
beforeEach(async () => {
  storage = memorySecureStorage();
  draft = await new Drafts('shen', storage, memoryFiles()).open({ kind: 'arrival', about: '' }, blank);
});

test('two pages of one form show the same, either sends it, and the other closes', async () => {
  const [lower, upper] = [await open(draft), await open(draft)];
  act(() => lower.form.change({ text: '门牌' }));
  act(() => upper.form.change(({ text }) => ({ text: `${text}在楼后` })));
  expect([lower, upper].map(({ form }) => form.content.text)).toEqual(['门牌在楼后', '门牌在楼后']);

  const answer = pendingAnswer<void>();
  const send = vi.fn(() => answer.promise);
  const sending = upper.form.send(send, undefined);
  await vi.waitFor(() => expect(send).toHaveBeenCalled());
  const late = await open(draft);
  await act(async () => {
    answer.resolve();
    await sending;
  });
  expect([lower, upper, late].map(({ onArrived }) => onArrived.mock.calls.length)).toEqual([1, 0, 1]);
  // It says so until it has closed, and the next one begins anew.
  expect(upper.form.content.text).toBe('门牌在楼后');
  expect((await open(draft)).form.content).toEqual(blank);
});

test('a page that stays open after it was sent goes on from what it shows', async () => {
  const page = await open(draft);
  act(() => page.form.change({ height: '' }));
  await act(() => page.form.send(async () => {}, undefined));
  act(() => page.form.change({ text: '八年经验' }));
  expect(draft.content).toEqual({ text: '八年经验', height: '' });
});

test('where an earlier version counts, no page of the form is left to send another one', async () => {
  const [lower, upper] = [await open(draft), await open(draft)];
  act(() => upper.form.change({ text: '一颗星' }));
  const overtaken = new OvertakenRun(undefined, '评价已提交');
  await expect(upper.form.send(() => Promise.reject(overtaken), undefined)).rejects.toBe(overtaken);
  expect(lower.onArrived).toHaveBeenCalledOnce();
  expect(draft.content).toEqual(blank);
});

test('a phone that can’t store a form keeps nobody from sending it', async () => {
  const page = await open(draft);
  vi.spyOn(storage, 'write').mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers();
  act(() => page.form.change({ text: '在门口' }));
  const send = vi.fn(async () => {});
  const sending = page.form.send(send, undefined);
  await vi.advanceTimersByTimeAsync(1_000);
  vi.useRealTimers();
  expect(send).toHaveBeenCalledOnce();
  await sending;
});

test('what has arrived while the phone still stored the next try isn’t sent again', async () => {
  const page = await open(draft);
  act(() => page.form.change({ text: '在门口' }));
  const send = vi.fn(async () => {});
  const sending = page.form.send(send, undefined);
  act(() => draft.arrive());
  await expect(sending).rejects.toThrow(DroppedRun);
  expect(send).not.toHaveBeenCalled();
  expect(page.onArrived).toHaveBeenCalledOnce();
});
