import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { CorvaneBadge } from './corvane-badge.tsx';

test.each([
  [0, ''],
  [7, '7'],
  [99, '99'],
  [100, '99+'],
])('a count of %d shows "%s"', (count, shown) => {
  const html = renderToStaticMarkup(<CorvaneBadge count={count}>消息</CorvaneBadge>);
  expect(html.replace(/<[^>]*>/g, '')).toBe(`消息${shown}`);
});
