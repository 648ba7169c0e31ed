import { expect, test } from 'vitest';
import { Container } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from './answered-record.ts';

test('a change shows at once, and a load that began before it can’t take it back', async () => {
  let saved = 'old';
  let letGo = () => {};
  const settings = answeredRecord('settings', async () => {
    const read = saved;
    await new Promise<void>((resolve) => {
      letGo = resolve;
    });
    return read;
  });
  const app = new Container();
  app.listen(settings, () => {});
  letGo();
  expect(await app.outcome(settings)).toBe('old');

  void app.refresh(settings);
  const letGoOld = letGo;
  saved = 'new';
  await showAnswer(app, settings, 'new');
  expect(app.read(settings).value).toBe('new');
  letGoOld();
  letGo();
  expect(await app.outcome(settings)).toBe('new');
});
