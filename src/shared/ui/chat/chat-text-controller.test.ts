import { expect, test } from 'vitest';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { ChatTextController } from './chat-text-controller.ts';

test('texts that were sent one right after the other come back together if they can’t be stored', async () => {
  const text = new ChatTextController();
  const fail: (() => void)[] = [];
  const sending = ['到楼下了', '门开着吗'].map((written) => {
    text.text = written;
    // They press the button in the middle of a word.
    text.composition.onCompositionStart();
    return text.handOver(() => new Promise((resolve) => fail.push(() => resolve(false))));
  });
  text.text = '我';
  for (const end of fail) end();
  await Promise.all(sending);
  expect(text.text).toBe('到楼下了\n门开着吗\n我');
});

test('what is written while a comment is being sent is the next one, and what was not sent comes back before it', async () => {
  const text = new ChatTextController();
  const sent: string[] = [];
  const send = (hasArrived: Promise<boolean>) =>
    text.handOver((comment) => {
      sent.push(comment);
      return hasArrived;
    });
  const [first, second] = [pendingAnswer<boolean>(), pendingAnswer<boolean>()];
  text.text = '第一句';
  const sending = send(first.promise);
  text.text = '第二句';
  first.resolve(true);
  await sending;
  const refused = send(second.promise);
  // Half a word is being put together: whoever writes into the field then leaves its letters there.
  text.composition.onCompositionStart();
  const field = { value: 'di san', setSelectionRange() {} } as unknown as HTMLTextAreaElement;
  text.attach(field);
  field.value = 'di san';
  text.changed();
  second.resolve(false);
  await refused;
  expect(field.value).toBe('di san');
  field.value = '第三句';
  text.changed();
  text.composition.onCompositionEnd();
  expect(field.value).toBe('第二句\n第三句');
  expect(sent).toEqual(['第一句', '第二句']);
});
