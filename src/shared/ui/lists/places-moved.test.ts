/*
 * Checks how far placesMoved says the rows being read have shifted, with strings split into
 * one-letter rows that are their own keys.
 */
import { expect, test } from 'vitest';
import { placesMoved } from './places-moved.ts';

const itself = (row: string) => row;

// Under the day, "|" moves by 3, but its neighbours d and e both by 6, so 6 wins.
test.each([
  ['nothing has changed', 'abcdefgh', 'abcdefgh', 0],
  ['two came in at the top, and as many left at the end', 'abcdefgh', 'xyabcdef', 2],
  ['one above has gone', 'abcdefgh', 'bcdefgh', -1],
  ['the first row in view has gone: those above it stay', 'abcdefgh', 'abcefgh', 0],
  ['the first row in view was sorted to the end', 'abcdefgh', 'abcefghd', 0],
  ['older messages under a day that stands above the row in view', '|defgh', 'xyz|abcdefgh', 6, 0],
  ['everything is another list', 'abcdefgh', 'stuvwxyz', 0],
  ['nothing is left', 'abcdefgh', '', 0],
])('%s', (_, before, after, moved, first = 3) => {
  expect(placesMoved([...before], [...after], itself, first)).toBe(moved);
});
