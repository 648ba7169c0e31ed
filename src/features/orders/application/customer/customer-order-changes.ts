/*
 * Defines the commands through which a customer changes an order: cancelling, applying for money
 * back, answering or withdrawing an after-sale, calling in the platform and reviewing. Each pairs
 * `send`, which makes the request, with `find`, which reads the server's state to tell whether
 * such a change has already gone through, so that a lost answer needn't lead to a second request.
 * They share one lane keyed by order id and one renewal of the customer's lists.
 */
import { isSince } from '#api/client/server-clock.ts';
import type { CreateCustomerOrderAfterSaleRequest } from '#api/customer-after-sales-models.ts';
import type { CustomerReviewDraft } from '#api/customer-reviews-api.ts';
import { customerReviewRepositoryProvider } from '#api/endpoints.ts';
import { command, lane, type Ref } from '#runtime/providers/index.ts';
import { customerOrderRepositoryProvider } from '../../domain/customer-order-repository.ts';
import { afterSaleIsActive } from '../../domain/fulfilment-rules.ts';
import { latestAfterSaleOf } from './customer-order-after-sales.ts';
import { customerOrderTabsProvider } from './customer-order-tabs.ts';

/** Each of the customer's orders takes one change at a time, from whichever screen. Paying for it is one, too. */
export const customerOrderChanges = lane('customerOrderChanges', ({ orderId }: AboutOrder) => orderId);

const orders = (ref: Ref) => ref.read(customerOrderRepositoryProvider);

interface AboutOrder {
  readonly orderId: string;
}

/**
 * Spread into the commands below, so even those about an after-sale must be given `orderId`: both
 * the lane and the renewal go by it.
 */
const changesOrder = {
  lane: customerOrderChanges,
  renew: (ref: Ref, { orderId }: AboutOrder) => ref.read(customerOrderTabsProvider).renewOrder(orderId),
};

/**
 * Only the status CANCELLED counts as done. An order in another status gives undefined, while a
 * failed fetch rejects and leaves the question open.
 */
const cancelledOrder = async (ref: Ref, { orderId }: AboutOrder) => {
  const order = await orders(ref).get(orderId);
  return order.status === 'CANCELLED' ? order : undefined;
};

const cancelsOrder = { ...changesOrder, tellsElsewhere: '订单可能未取消，请返回订单查看' };

export const cancelUnpaidOrder = command('cancelUnpaidOrder', {
  ...cancelsOrder,
  send: (ref, { orderId }: AboutOrder) => orders(ref).cancelUnpaid(orderId),
  find: (ref, order) => cancelledOrder(ref, order),
});

/** Gives a paid order back in full, as long as the technician hasn't set off. */
export const cancelPaidOrder = command('cancelPaidOrder', {
  ...cancelsOrder,
  // The answer wraps the order; it is unwrapped so that sending and finding give the same kind of
  // result.
  send: async (ref, { orderId }: AboutOrder) => (await orders(ref).requestRefund(orderId)).order,
  find: (ref, order) => cancelledOrder(ref, order),
});

interface RefundApplication extends AboutOrder {
  readonly application: CreateCustomerOrderAfterSaleRequest;
  /** The after-sale that goes into its next round with it. */
  readonly revisedId?: string | undefined;
  /** The after-sale that was known to be over when the form opened. This is another one. */
  readonly previousId?: string | undefined;
}

const withdrawn = 'CUSTOMER_WITHDREW';

export const applyForRefund = command('applyForRefund', {
  ...changesOrder,
  send: (ref, { orderId, application, revisedId }: RefundApplication) =>
    revisedId === undefined
      ? orders(ref).createAfterSale(orderId, application)
      : orders(ref).resubmitAfterSale(revisedId, application),
  wish: ({ application, revisedId }) => [application, revisedId],
  async find(ref, { orderId, revisedId, previousId }, since) {
    const latest = await latestAfterSaleOf(ref, await orders(ref).get(orderId));
    // Nothing of this form has arrived if the order has no after-sale, if the newest is the one
    // known at opening, or if the customer withdrew it.
    if (!latest || latest.id === previousId || latest.closeReason === withdrawn) return undefined;
    // While one is under way, no other counts. This one may be over already, with the money back. A new round can begin only
    // where the technician had refused.
    const isThisOne =
      revisedId === undefined
        ? latest.initiatorType === 'CUSTOMER' &&
          (afterSaleIsActive(latest.status) || isSince(since, latest.createdAt))
        : latest.id === revisedId && !['WORKER_REJECTED', 'CLOSED'].includes(latest.status);
    // For a revision of 'a', the newest being 'a' in WORKER_REJECTED gives undefined, since the
    // refusal still stands; 'a' in UNDER_REVIEW is returned.
    return isThisOne ? latest : undefined;
  },
  // Without a requested amount, the reason alone decides. With 9500 asked and 5000 found the
  // result is false, and the `overtaken` message applies; `reasonText` isn't compared.
  isAskedFor: (found, { application: { reasonCode, requestedRefundAmountCents: cents } }) =>
    found.reasonCode === reasonCode && (cents === undefined || found.requestedRefundAmountCents === cents),
  tellsElsewhere: '售后申请可能未提交，请返回订单查看',
  overtaken: '之前的售后申请已提交，这次填写的内容未提交',
});

export interface AboutAfterSale extends AboutOrder {
  readonly afterSaleId: string;
}

/** Each of these decides about money, and some have a deadline. */
const changesAfterSale = { ...changesOrder, tellsElsewhere: '售后处理可能未提交，请返回订单查看' };

const afterSaleIf =
  (...statuses: readonly string[]) =>
  async (ref: Ref, { afterSaleId }: AboutAfterSale) => {
    const afterSale = await orders(ref).getAfterSale(afterSaleId);
    return statuses.includes(afterSale.status) ? afterSale : undefined;
  };

interface CancellationAnswer extends AboutAfterSale {
  readonly decision: 'AGREE' | 'REJECT';
}

/**
 * An agreement may have moved on to the refund by the time of the lookup, so the later statuses
 * count too, even a failed refund.
 */
const agreed = afterSaleIf('APPROVED', 'REFUNDING', 'REFUND_FAILED', 'REFUNDED');
const refused = afterSaleIf('CUSTOMER_REJECTED', 'UNDER_REVIEW');

/** Answers a technician who wants to cancel. */
export const answerCancellation = command('answerCancellation', {
  ...changesAfterSale,
  send: (ref, { afterSaleId, decision }: CancellationAnswer) =>
    orders(ref).respondToWorkerCancellation(afterSaleId, decision),
  find: (ref, answer) => (answer.decision === 'AGREE' ? agreed : refused)(ref, answer),
});

export const withdrawAfterSale = command('withdrawAfterSale', {
  ...changesAfterSale,
  send: (ref, { afterSaleId }: AboutAfterSale) => orders(ref).withdrawAfterSale(afterSaleId),
  async find(ref, { afterSaleId }) {
    const afterSale = await orders(ref).getAfterSale(afterSaleId);
    // The reason for closing is what counts: an after-sale that ended another way isn't a
    // withdrawal.
    return afterSale.closeReason === withdrawn ? afterSale : undefined;
  },
});

export const callInPlatform = command('callInPlatform', {
  ...changesAfterSale,
  send: (ref, { afterSaleId }: AboutAfterSale) =>
    orders(ref).requestAfterSalePlatformIntervention(afterSaleId),
  find: (ref, afterSale) => afterSaleIf('UNDER_REVIEW')(ref, afterSale),
});

interface Review extends AboutOrder {
  readonly draft: CustomerReviewDraft;
}

export const publishReview = command('publishReview', {
  ...changesOrder,
  send: (ref, { orderId, draft }: Review) =>
    ref.read(customerReviewRepositoryProvider).create(orderId, draft),
  async find(ref, { orderId }) {
    const { reviewedAt } = await orders(ref).get(orderId);
    // A missing `reviewedAt` is returned as it is, and the review isn't asked for.
    return reviewedAt && ref.read(customerReviewRepositoryProvider).get(orderId);
  },
  // Only these three scores are compared, so a difference elsewhere in the draft doesn't make it
  // another review.
  isAskedFor: (found, { draft }) =>
    (['rating', 'techniqueRating', 'serviceRating'] as const).every((key) => found[key] === draft[key]),
  tellsElsewhere: '评价可能未提交，请返回订单查看',
  overtaken: '之前的评价已发布，这次填写的内容未提交',
});
