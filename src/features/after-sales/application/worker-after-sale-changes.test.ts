/*
 * Tests `answerAfterSale` against a mocked repository: which plans may be answered, and what the
 * technician is told when an answer gets lost or comes too late. Before each test the mocks get
 * their defaults back, a new container is built and the detail of `sale-1` is opened and loaded,
 * since the command compares what was seen with that detail. The tests then change what `get` and
 * `respond` bring and look at the outcome, which a helper turns into true or the error's message.
 */
import { setTimeout } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { workerAfterSalesRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerAfterSalesApi } from '#api/worker-after-sales-api.ts';
import { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerOrderRealtimeProvider } from '#features/orders/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { answerAfterSale, answerable } from './worker-after-sale-changes.ts';
import { workerAfterSaleDetailProvider } from './worker-after-sales.ts';

/**
 * The changes are spread over the defaults one level deep, so an `order` given here replaces the
 * whole order, its id included.
 */
const afterSale = (changes: object = {}) =>
  WorkerAfterSaleModel.fromJson({
    id: 'sale-1',
    status: 'WAITING_WORKER',
    requestedRefundAmountCents: 5000,
    updatedAt: '2027-01-01T08:00:00Z',
    order: { id: 'order-1', status: 'COMPLETED' },
    ...changes,
  });
const repository = {
  get: vi.fn<SignedIn<WorkerAfterSalesApi>['get']>(),
  respond: vi.fn<SignedIn<WorkerAfterSalesApi>['respond']>(),
};
let container: Container;
/** The after-sale's page is left. */
let leave: () => void;

beforeEach(async () => {
  vi.resetAllMocks();
  repository.get.mockResolvedValue(afterSale());
  repository.respond.mockResolvedValue(afterSale({ status: 'REFUNDING' }));
  container = new Container([
    override(workerAfterSalesRepositoryProvider, repository as unknown as SignedIn<WorkerAfterSalesApi>),
    override(workerOrderRealtimeProvider, { reconnected: true, sequence: 0 }),
  ]);
  leave = container.listen(workerAfterSaleDetailProvider('sale-1'), () => {});
  // Without this wait the detail could still be loading, and the command refuses to answer then.
  await container.outcome(workerAfterSaleDetailProvider('sale-1'));
});

const respond = (seen: object, decision: 'AGREE' | 'REJECT', statement: string) =>
  answerAfterSale(container, {
    afterSaleId: 'sale-1',
    seen: answerable(afterSale(seen)),
    answer: { decision, statement, filePaths: [] },
  }).then(
    () => true,
    (error) => error.message,
  );

// ' 不 ' trims to one character, under the minimum of two, and ' 不行 ' to exactly two. The last
// three rows each differ from the standing plan in one part: 4000 against 5000, a minute earlier,
// another order status.
test.each([
  ['an agreement needs no words', {}, 'AGREE', '', true],
  ['a refusal needs a reason', {}, 'REJECT', ' 不 ', '请填写拒绝原因'],
  ['two characters are one', {}, 'REJECT', ' 不行 ', true],
  ['another amount', { requestedRefundAmountCents: 4000 }, 'AGREE', '', '售后方案已更新，请重新确认'],
  ['an older plan', { updatedAt: '2027-01-01T07:59:00Z' }, 'AGREE', '', '售后方案已更新，请重新确认'],
  [
    'an order that has moved on',
    { order: { status: 'IN_SERVICE' } },
    'AGREE',
    '',
    '售后方案已更新，请重新确认',
  ],
] as const)(
  'an answer is sent for the plan that the technician saw: %s',
  async (_, seen, decision, statement, expected) => {
    expect(await respond(seen, decision, statement)).toBe(expected);
    expect(repository.respond).toHaveBeenCalledTimes(expected === true ? 1 : 0);
  },
);

test('nothing is answered while the plan is loaded anew', async () => {
  const newer = pendingAnswer<WorkerAfterSaleModel>();
  repository.get.mockReturnValue(newer.promise);
  container.invalidate(workerAfterSaleDetailProvider('sale-1'));
  expect(await respond({}, 'AGREE', '')).toBe('请等待售后信息更新后重试');
  newer.resolve(afterSale({ status: 'CLOSED' }));
  await container.outcome(workerAfterSaleDetailProvider('sale-1'));
  // Time, amount and order status are the same as before; the status CLOSED alone stops the
  // answer.
  expect(await respond({}, 'AGREE', '')).toBe('售后方案已更新，请重新确认');
  expect(repository.respond).not.toHaveBeenCalled();
});

test('an answer shows at once, and counts also if the word of it got lost', async () => {
  const status = () => container.read(workerAfterSaleDetailProvider('sale-1')).value?.status;
  repository.respond.mockRejectedValue(new ApiConnectionException());
  expect(await respond({}, 'AGREE', '')).toContain('暂未确认');
  expect(status()).toBe('WAITING_WORKER');

  const answered = { status: 'REFUNDING', workerResponses: [{ id: 'answer-1', decision: 'AGREE' }] };
  // The first `get` lets the command find the answer that got lost: one response against none
  // seen. Later loads don't settle, so REFUNDING can only come from the command's own result.
  repository.get.mockResolvedValueOnce(afterSale(answered)).mockReturnValue(new Promise(() => {}));
  expect(await respond({}, 'AGREE', '')).toBe(true);
  expect(status()).toBe('REFUNDING');
});

test('the answer to another round goes out, also when the technician leaves the page at once', async () => {
  expect(await respond({}, 'REJECT', '已服务完整时长')).toBe(true);
  const secondRound = { workerResponses: [{ id: 'answer-1', decision: 'REJECT' }] };
  repository.get.mockResolvedValue(afterSale(secondRound));
  await container.refresh(workerAfterSaleDetailProvider('sale-1'));
  // Leaving the page may drop the detail before the command reads it, and the plan then comes from
  // this slow `get` instead.
  repository.get.mockImplementation(() => setTimeout(10, afterSale(secondRound)));
  const answer = respond(secondRound, 'REJECT', '已服务完整时长');
  leave();
  expect(await answer).toBe(true);
  expect(repository.respond).toHaveBeenCalledTimes(2);
});

test('an agreement on another phone isn’t told as this refusal', async () => {
  repository.respond.mockRejectedValue(
    new ApiException(409, { code: 'STATE_CHANGED', message: '状态已更新', requestId: '' }),
  );
  // No response was seen, so the one at index 0 is compared, and its AGREE doesn't match the
  // REJECT sent here.
  const answered = { status: 'REFUNDING', workerResponses: [{ id: 'answer-1', decision: 'AGREE' }] };
  repository.get.mockResolvedValue(afterSale(answered));
  expect(await respond({}, 'REJECT', '已服务完整时长')).toContain('这次填写的内容未提交');
});

test('a refusal that is corrected after a lost answer is told as what it is: too late', async () => {
  repository.respond.mockRejectedValue(new ApiConnectionException());
  expect(await respond({}, 'REJECT', '已服务完整时长')).toContain('暂未确认');

  const answered = { status: 'REJECTED', workerResponses: [{ id: 'answer-1', decision: 'REJECT' }] };
  repository.get.mockResolvedValue(afterSale(answered));
  // Both tries are refusals, so the words have to tell a correction from a repeat: other words
  // come too late, while the first words count as sent.
  expect(await respond({}, 'REJECT', '已退一半')).toContain('这次填写的内容未提交');
  expect(await respond({}, 'REJECT', '已服务完整时长')).toBe(true);
  // Another plan of the customer takes another answer, also in the same words.
  repository.get.mockResolvedValue(afterSale({ ...answered, status: 'WAITING_WORKER' }));
  // The reset also drops the calls counted so far, so the count at the end covers this round
  // alone.
  repository.respond.mockReset().mockResolvedValue(afterSale(answered));
  await container.refresh(workerAfterSaleDetailProvider('sale-1'));
  // The plan leaves out the after-sale's own status, so `answered` still matches although it says
  // REJECTED.
  expect(await respond(answered, 'REJECT', '已服务完整时长')).toBe(true);
  expect(repository.respond).toHaveBeenCalledOnce();
});
