import { expect, test } from 'vitest';
import { formatYuan } from './format-yuan.ts';
import { splitAtMoney } from './money-text.tsx';

test.each([
  ['合计 ¥1,299.00', ['合计 ', '¥1,299.00', '']],
  ['满99元可用', ['满', '99', '元可用']],
  ['限时 8.5折', ['限时 ', '8.5', '折']],
  ['共3件', ['共3件']],
  ['-￥ 20', ['', '-￥ 20', '']],
  ['退 −¥20 和 +5 元', ['退 ', '−¥20', ' 和 ', '+5', ' 元']],
])('finds the money in %s', (text, pieces) => {
  expect(splitAtMoney(text)).toEqual(pieces);
});

test.each([
  [0, '0.00', '0'],
  [1200, '12.00', '12'],
  [1250, '12.50', '12.5'],
  [1234, '12.34', '12.34'],
  [10000, '100.00', '100'],
])('writes %d cents as %s, trimmed as %s', (cents, full, trimmed) => {
  expect(formatYuan(cents)).toBe(full);
  expect(formatYuan(cents, true)).toBe(trimmed);
});
