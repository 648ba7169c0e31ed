/*
 * Checks which banks a query finds by nickname, abbreviation or part of the name, and that a blank
 * one returns the whole list.
 */
import { expect, test } from 'vitest';
import { searchReceivingBanks } from './receiving-bank-directory.ts';

const banks = [
  '中国工商银行',
  '中国农业银行',
  '中国邮政储蓄银行',
  '杭州联合农村商业银行',
  '云南省农村信用社',
  'ABC 银行',
];

test.each([
  [' ICBC ', ['中国工商银行']],
  ['工商', ['中国工商银行']],
  ['abc', ['中国农业银行']],
  ['邮政', ['中国邮政储蓄银行']],
  ['杭州联合农商行', ['杭州联合农村商业银行']],
  ['农信', ['云南省农村信用社']],
  ['constructor', []],
  ['  ', banks],
])('somebody looks for %s', (query, found) => {
  expect(searchReceivingBanks(banks, query)).toEqual(found);
});
