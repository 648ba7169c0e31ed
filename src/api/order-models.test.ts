import { expect, test } from 'vitest';
import { alipayPaymentUrl, CustomerPaymentModel } from './customer-orders-models.ts';
import { sampleAfterSale } from './testing/sample-after-sale.ts';
import { canWithdrawUnreachable, WorkerAfterSaleModel } from './worker-after-sales-models.ts';
import { WorkerFinanceSummaryModel } from './worker-finance-models.ts';
import { WorkerOnboardingModel } from './worker-onboarding-models.ts';

test('a customer can go on after the technician said no, unless the backend forbids it', () => {
  const next = (changes: object) => {
    const afterSale = sampleAfterSale({ status: 'WORKER_REJECTED', ...changes });
    return [afterSale.canRequestPlatformIntervention, afterSale.canResubmitNegotiation];
  };
  expect(next({})).toEqual([true, true]);
  expect(next({ canResubmitNegotiation: false })).toEqual([true, false]);
  expect(next({ status: 'WAITING_WORKER' })).toEqual([false, false]);
});

test('a technician reads an after-sale that lacks almost everything', () => {
  const afterSale = WorkerAfterSaleModel.fromJson({
    status: 'WAITING_WORKER',
    createdAt: 'gestern',
    reviewedAt: 'gestern',
    workerFeePlan: [],
    workerResponses: [1, { decision: 'AGREE' }],
  });
  expect(afterSale).toMatchObject({
    reasonCode: 'OTHER',
    initiatorType: 'CUSTOMER',
    createdAt: new Date(0),
    order: { id: '', status: '', paidTotalCents: 0 },
    workerResponses: [{ decision: 'AGREE', statement: '', evidence: [] }],
  });
  expect(afterSale).not.toHaveProperty('reviewedAt');
  expect(afterSale).not.toHaveProperty('workerFeePlan');
});

test('a technician can withdraw only what the platform is still looking at', () => {
  const unreachable = {
    status: 'UNDER_REVIEW',
    initiatorType: 'WORKER',
    reasonCode: 'CUSTOMER_UNREACHABLE',
    serviceIncidentPublicId: 'SI1',
  };
  const canWithdraw = (changes: object) =>
    canWithdrawUnreachable(WorkerAfterSaleModel.fromJson({ ...unreachable, ...changes }));
  expect(canWithdraw({})).toBe(true);
  for (const changes of [{ status: 'APPROVED' }, { initiatorType: null }, { serviceIncidentPublicId: '' }]) {
    expect(canWithdraw(changes)).toBe(false);
  }
});

test('only an Alipay payment has a page to pay on', () => {
  const pageOf = (clientScene: string, paymentParameters: unknown) =>
    alipayPaymentUrl(
      CustomerPaymentModel.fromJson({
        id: 'payment-1',
        paymentNo: 'P1',
        status: 'CREATED',
        amountCents: 21100,
        clientScene,
        paymentParameters,
      }),
    );
  expect(pageOf('ALIPAY_NATIVE', { qr_code: 'https://pay.test' })).toBe('https://pay.test');
  expect(pageOf('ALIPAY_NATIVE', { qr_code: 5 })).toBeUndefined();
  expect(pageOf('ALIPAY_NATIVE', 'https://pay.test')).toBeUndefined();
  expect(pageOf('APP_WECHAT_MINI_PROGRAM', { qr_code: 'https://pay.test' })).toBeUndefined();
});

test('an onboarding that makes no sense counts as one that has not begun', () => {
  const onboarding = WorkerOnboardingModel.fromJson({
    certification: { documentTypes: [5, { code: 'SELFIE', isRequired: 'true' }], documents: {} },
    receivingAccount: 'none',
    wechatConfirmation: { merchantConfirmNo: 42 },
    receivingRequirement: 'any',
  });
  expect(onboarding).toEqual({
    certification: { documentTypes: [{ code: 'SELFIE', name: '', isRequired: false }], documents: [] },
    receivingAccount: { detailsReadyForReview: false },
    wechatConfirmation: { merchantConfirmNo: '42' },
    commitmentVideo: {},
    receivingRequirement: 'BOTH',
  });
});

const balances = {
  providerBalanceStatus: 'AVAILABLE',
  providerAvailableBalanceCents: 5000,
  postedLedgerBalanceCents: 3000,
};

test.each([
  [{}, 3000],
  [{ withdrawableBalanceCents: 1000 }, 1000],
  [{ postedLedgerBalanceCents: 9000 }, 5000],
  [{ postedLedgerBalanceCents: -200 }, 0],
  [{ hasActiveWithdrawal: true }, 0],
  [{ providerBalanceStatus: null, withdrawableBalanceCents: 1000 }, undefined],
  [{ providerAvailableBalanceCents: null, withdrawableBalanceCents: 1000 }, undefined],
])('with %j a technician can withdraw %s', (changes, expected) => {
  const summary = WorkerFinanceSummaryModel.fromJson({ ...balances, ...changes });
  expect(summary.withdrawableBalanceCents).toBe(expected);
});
