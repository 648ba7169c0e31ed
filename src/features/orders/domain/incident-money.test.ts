/*
 * Checks which amounts of an incident can be derived from what the backend sends, and which drop
 * out when a field is missing. Each case overrides fields of one resolved incident that names
 * neither a fee plan nor a fare refund.
 */
import { expect, test } from 'vitest';
import { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { incidentMoney, unreachableFeePlan } from './incident-money.ts';

const incident = (changes: object) =>
  OrderServiceIncidentModel.fromJson({
    id: 'incident-1',
    status: 'RESOLVED',
    startedAt: '2027-01-01T08:00:00Z',
    waitDeadlineAt: '2027-01-01T08:15:00Z',
    contactAttemptCount: 0,
    contacts: [],
    evidence: [],
    policy: {
      customerUnreachableWaitMinutes: 15,
      customerUnreachableEmptyOrderFeeCents: 0,
      customerUnreachableEvidenceMinCount: 1,
      customerUnreachableEvidenceMaxCount: 6,
    },
    paidServiceCents: 10_000,
    fareCents: 2000,
    deductionCents: 6000,
    serviceRefundCents: 4000,
    ...changes,
  });

// What was kept is paid minus refunded, held between 0 and the paid sum: 12000 - 4000 = 8000, but
// 12000 - 99000 gives 0. The 6000 of deductionCents only decides whether that entry appears.
test.each([
  [{}, ['订单实付 12000', '核定客户扣费合计 8000', '退还客户 4000']],
  [{ serviceRefundCents: 99_000 }, ['订单实付 12000', '核定客户扣费合计 0', '退还客户 99000']],
  [{ deductionCents: undefined, serviceRefundCents: undefined }, ['订单实付 12000']],
])('what a customer had paid, lost and got back: %j', (changes, expected) => {
  expect(incidentMoney(incident(changes)).map(({ label, cents }) => `${label} ${cents}`)).toEqual(expected);
});

test('without a plan the compensation is what was settled', () => {
  const settlement = { id: 's', amountCents: 3500, netAmountCents: 3400, status: 'SUCCEEDED' };
  // The fare kept is 2000 - 500 = 1500, so 6000 + 1500 = 7500. netAmountCents goes before
  // amountCents.
  expect(unreachableFeePlan(incident({ settlement, fareRefundCents: 500 }))).toMatchObject({
    totalDeductionCents: 7500,
    compensationCents: 3400,
    compensationStatus: 'SUCCEEDED',
  });
  expect(unreachableFeePlan(incident({ status: 'SUBMITTED' }))?.compensationStatus).toBe('ESTIMATED');
  expect(unreachableFeePlan(incident({ fareCents: undefined }))).toBeUndefined();
});
