import { expect, test } from 'vitest';
import { accountProfileFields, editableFieldsOf, localDay } from './account-profile-fields.ts';

test('a form is compared and sent in one form, whatever was typed', () => {
  expect(accountProfileFields('  晓棠 ', 'FEMALE', new Date(1995, 2, 7))).toEqual({
    displayName: '晓棠',
    gender: 'FEMALE',
    birthday: '1995-03-07',
  });
  expect(accountProfileFields('   ', 'UNKNOWN', undefined)).toEqual({
    displayName: null,
    gender: null,
    birthday: null,
  });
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
