import { expect, test } from 'vitest';
import { asSent, editableFieldsOf, localDay } from './account-profile-fields.ts';

test('a name is sent without blanks around it, and only if it was touched', () => {
  expect(asSent({ displayName: '  晓棠 ', gender: 'FEMALE' })).toEqual({
    displayName: '晓棠',
    gender: 'FEMALE',
  });
  expect(asSent({ displayName: '   ' })).toEqual({ displayName: null });
  expect(asSent({ birthday: '1995-03-07' })).toEqual({ birthday: '1995-03-07' });
});

test.each([
  ['the name that waits for its review', { status: 'PENDING', proposedDisplayName: '新名字' }, '新名字'],
  ['nothing, if the name is to go back to the usual one', { status: 'PENDING' }, null],
  ['the present name after a refusal', { status: 'REJECTED', proposedDisplayName: '新名字' }, '晓棠'],
])('an edit starts from %s', (_, change, displayName) => {
  const displayNameChange = { id: 'change', ...change };
  expect(editableFieldsOf({ id: 'a', displayName: '晓棠', displayNameChange }).displayName).toBe(displayName);
});

test.each(['1995-02-30', '1995-3-7', 'someday', ''])('"%s" is no day', (text) => {
  expect(localDay(text)).toBeUndefined();
});
