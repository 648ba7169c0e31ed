import { expect, test } from 'vitest';
import { lookupTable } from './lookup-table.ts';

test('a table has no entries but its own', () => {
  const labels = lookupTable({ PAID: '已付款' });
  expect(['PAID', '__proto__', 'constructor', 'toString'].map((status) => labels[status])).toEqual([
    '已付款',
    undefined,
    undefined,
    undefined,
  ]);
});
