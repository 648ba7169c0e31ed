import { expect, test } from 'vitest';
import { Container, override, provider } from '#runtime/providers/index.ts';
import { unsavedFormsProvider, withUnsaved } from './unsaved-forms.ts';

test('a form takes what was typed into another version of it, where that still fits', async () => {
  const read = async () => ({ name: '小陆', cities: '杭州', years: 3 });
  const app = new Container([override(unsavedFormsProvider, { read } as never)]);
  const form = provider('form', (ref) => withUnsaved(ref, 'basicInfo', { name: '', cities: ['宁波'] }));
  expect(await app.read(form)).toEqual({ name: '小陆', cities: ['宁波'], years: 3 });
});
