/*
 * Checks that the hint for a failed refund points to the after-sale records only when the order
 * has an after-sale, and to customer support otherwise.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { CustomerOrderStatusCard } from './customer-order-status-card.tsx';

/**
 * Shared by both rows, so afterSaleStatus is the single difference between them.
 */
const cancelled = { status: 'CANCELLED', displayStatus: 'REFUND_FAILED' };

test.each([
  [cancelled, '订单已取消，但退款未成功，请联系客服处理。'],
  [{ ...cancelled, afterSaleStatus: 'REFUND_FAILED' }, '退款遇到异常，请在售后记录中查看处理进度。'],
])('whose refund failed is sent only to what exists: %j', (changes, hint) => {
  const card = <CustomerOrderStatusCard order={sampleOrder(changes)} />;
  expect(renderToStaticMarkup(card)).toContain(hint);
});
