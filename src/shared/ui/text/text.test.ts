import { expect, test } from 'vitest';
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
