/*
 * Checks the words and amounts that customer and technician read of an after-sale, above all of
 * one where the technician couldn't reach the customer. One raw fixture feeds both sides' models,
 * and each table row overrides just the fields it is about. The first table follows the money
 * through UnreachableFeePresentation, the next two the headlines and lines that the format
 * functions build on it. The last test covers which of several sources decides how far an
 * unreachable case has come.
 */
import { expect, test } from 'vitest';
import { sampleAfterSale, sampleAfterSaleWire } from '#api/testing/sample-after-sale.ts';
import { sampleOrder, sampleOrderWire } from '#api/testing/sample-order.ts';
import { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import {
  customerAfterSaleDisplayHint,
  customerAfterSaleDisplayLabel,
  customerOrderUnreachableProcessingStatus,
} from './customer-after-sale-format.ts';
import { UnreachableFeePresentation } from './unreachable-fee-presentation.ts';
import {
  workerAfterSaleAmountSummary,
  workerAfterSaleDisplayLabel,
  workerAfterSaleStatus,
} from './worker-after-sale-format.ts';

/** A technician couldn't reach the customer, who paid ¥100 and is to get ¥70 back. */
const unreachable = {
  ...sampleAfterSaleWire,
  status: 'UNDER_REVIEW',
  reasonCode: 'CUSTOMER_UNREACHABLE',
  initiatorType: 'WORKER',
  negotiationHistory: [{ trigger: 'INITIAL_SUBMISSION', cancellationFeeCents: 2000 }],
  order: { ...sampleOrderWire, status: 'ARRIVED', price: { paidTotalCents: 10000 } },
};
/**
 * The spread is shallow: a change replaces a whole top-level field, so changing order would drop
 * its status and price.
 */
const customersView = (changes: object = {}) => sampleAfterSale({ ...unreachable, ...changes });
const workersView = (changes: object = {}) => WorkerAfterSaleModel.fromJson({ ...unreachable, ...changes });
/**
 * Returns the changes for a row, not the bare plan. The total is given apart from its parts so
 * that rows can make them disagree.
 */
const plan = (serviceDeductionCents: number, fareDeductionCents: number, totalDeductionCents: number) => ({
  customerFeePlan: { serviceDeductionCents, fareDeductionCents, totalDeductionCents },
});

// The columns after the changes are refund, label of the fee, label of the refund and fare. In the
// first row ¥100 less ¥70 leaves a fee of 3000 cents; 2000 of it come from the negotiation, so the
// fare is 1000. An undefined fare means that no breakdown may be shown at all, which differs from
// the 0 of the row with 8000 approved before the approval.
test.each([
  ['as the technician proposes', {}, 7000, '拟扣款合计', '预计退回用户', 1000],
  ['by the plan', plan(2500, 1500, 4000), 6000, '拟扣款合计', '预计退回用户', 1500],
  [
    'by a plan whose parts don’t add up',
    plan(2500, 500, 4000),
    6000,
    '拟扣款合计',
    '预计退回用户',
    undefined,
  ],
  ['by a plan beyond the payment', plan(9000, 3000, 12000), 0, '拟扣款合计', '预计退回用户', undefined],
  [
    'maybe with more, before the approval',
    { approvedRefundAmountCents: 8000 },
    8000,
    '拟扣款合计',
    '预计退回用户',
    0,
  ],
  ['as soon as an amount is approved', { status: 'APPROVED' }, 7000, '拟扣款合计', '预计退回用户', 1000],
  [
    'with more than was asked for',
    { status: 'APPROVED', approvedRefundAmountCents: 8000 },
    8000,
    '核定扣款合计',
    '应退回用户',
    undefined,
  ],
  [
    'with more than was paid',
    { status: 'REFUNDED', approvedRefundAmountCents: 12000 },
    10000,
    '核定扣款合计',
    '已退回用户',
    undefined,
  ],
  ['not at all', { status: 'REJECTED' }, 7000, '原拟扣款合计', '预计退回用户', 1000],
])('an unreachable customer is refunded %s', (_, changes, refund, amountLabel, refundLabel, fare) => {
  const fee = UnreachableFeePresentation.customer(customersView(changes));
  // Just the fields named here are compared, so the service part within the breakdown goes
  // unchecked.
  expect(fee).toMatchObject({
    refundCents: refund,
    totalFeeCents: 10000 - refund,
    amountLabel,
    refundLabel,
    breakdown: fare === undefined ? undefined : { fareCents: fare },
  });
});

// Rows without a reasonCode stay fee cases, unless the customer is the initiator. The two closed
// rows with an approved amount show that 0 is a decision too, not a missing value.
test.each([
  [{}, '扣款待平台审核', '技师反馈到达后无法联系到你'],
  [{ status: 'CLOSED', approvedRefundAmountCents: 7000 }, '扣款处理完成', '剩余款项按原支付渠道退回'],
  [{ status: 'CLOSED', approvedRefundAmountCents: 0 }, '扣款处理完成', '本次无剩余款项需要退回'],
  [{ status: 'CLOSED', closeReason: 'CUSTOMER_RECONNECTED' }, '已恢复联系', '本次未执行扣款'],
  [{ initiatorType: 'CUSTOMER' }, '等待平台审核', '平台正在审核你的售后申请'],
  [{ reasonCode: 'OTHER' }, '等待平台审核', '技师已申请取消订单'],
  [{ reasonCode: 'OTHER', status: 'CLOSED', closeReason: 'ADMIN_CLOSED' }, '售后已关闭', '本次售后已关闭'],
  [{ reasonCode: 'OTHER', status: 'CLOSED', closeReason: 'WORKER_WITHDREW' }, '技师已撤回', '仍会保留'],
  [{ reasonCode: 'OTHER', status: 'NEW' }, '查看售后进度', '售后状态已更新'],
])('a customer reads of %j: %s', (changes, label, hint) => {
  expect(customerAfterSaleDisplayLabel(customersView(changes))).toBe(label);
  // The rows hold only a telling part of each hint, hence toContain and not toBe.
  expect(customerAfterSaleDisplayHint(customersView(changes))).toContain(hint);
});

/**
 * Borrows the inner plan for the technician's side. Without compensationCents the amount stays
 * undefined, as it is before it has been worked out.
 */
const compensation = (compensationStatus: string, compensationCents?: number) => ({
  workerFeePlan: { ...plan(2500, 500, 3000).customerFeePlan, compensationStatus, compensationCents },
});

// The last two rows leave the fee case by their reason: there the line shows the refund, and an
// approved 5000 goes before the 7000 asked for.
test.each([
  [{ status: 'PREPARING' }, '等待恢复联系', '尚未产生扣费'],
  [{ status: 'REJECTED' }, '扣款申请未通过', '本次未执行扣款'],
  [{}, '扣款待平台审核', '空单费待核算'],
  [compensation('ESTIMATED', 3500), '扣款待平台审核', '预计补偿 ¥35.00'],
  [compensation('CANCELLED', 3500), '扣款待平台审核', '补偿已取消 ¥35.00'],
  [compensation('PENDING', 3500), '扣款待平台审核', '待结算补偿 ¥35.00'],
  [{ reasonCode: 'OTHER' }, '等待平台审核', '退款金额 ¥70.00'],
  [{ reasonCode: 'OTHER', approvedRefundAmountCents: 5000 }, '等待平台审核', '退款金额 ¥50.00'],
])('a technician reads of %j: %s, %s', (changes, label, amount) => {
  expect(workerAfterSaleDisplayLabel(workersView(changes))).toBe(label);
  expect(workerAfterSaleAmountSummary(workersView(changes))).toBe(amount);
});

test('the technician’s cards say more than the badge, also of an unknown status', () => {
  expect(workerAfterSaleStatus('SUBMITTED')).toMatchObject({ label: '等待处理', summary: '等待您确认' });
  expect(workerAfterSaleStatus('NEW')).toMatchObject({ label: 'NEW', summary: '查看售后进度', tone: 'info' });
});

test('an incident on site comes before the after-sale that follows from it', () => {
  // Leaving out the after-sale means there is none, while an empty object stands for the
  // unreachable case as the fixture has it.
  const statusOf = (order: object, afterSale?: object) =>
    customerOrderUnreachableProcessingStatus(sampleOrder(order), afterSale && customersView(afterSale));
  expect(statusOf({ activeServiceIncidentStatus: 'WAITING' }, {})).toBe('PREPARING');
  // An active incident without a stage of its own still counts as being processed.
  expect(statusOf({ activeServiceIncidentStatus: 'FAILED' })).toBe('PROCESSING');
  // A resolved incident no longer counts, so the after-sale's own status comes through.
  expect(statusOf({ activeServiceIncidentStatus: 'RESOLVED' }, {})).toBe('UNDER_REVIEW');
  // The closed after-sale is passed over, and the order's own field decides.
  expect(statusOf({ afterSaleStatus: 'PREPARING' }, { status: 'CLOSED' })).toBe('PREPARING');
  expect(statusOf({}, { initiatorType: 'CUSTOMER' })).toBeUndefined();
});
