import { payoutDelay } from './describe-order.ts';
import { type Money, minus, type Order, runningAfterSale, sumOf } from './order.ts';
import { payoutOf } from './refund-rules.ts';

const second = 1000;

/** The money of a visit on its way to the technician: due a day after the visit, and booked a moment later. */
const secondsToBook = 40;

export interface Payout {
  readonly order: Order;
  readonly eligibleAt: Date;
  /** Missing while a dispute runs. */
  readonly bookedAt: Date | undefined;
  readonly kept: Money;
}

export function payoutFor(order: Order): Payout | undefined {
  const endedAt = order.at.complete ?? order.at.breakOff;
  if (!endedAt) return undefined;
  const eligibleAt = new Date(endedAt.getTime() + payoutDelay);
  const disputes = order.afterSales.filter(({ proposals }) => proposals[0].createdAt <= eligibleAt);
  const running = runningAfterSale(order);
  const undisputedAt = Math.max(
    eligibleAt.getTime(),
    ...disputes.map(({ updatedAt }) => updatedAt.getTime()),
  );
  const bookedAt =
    running && disputes.includes(running) ? undefined : new Date(undisputedAt + secondsToBook * second);
  return { order, eligibleAt, bookedAt, kept: keptUntil(order, bookedAt) };
}

/** What the customer paid and hadn't got back by then. */
const keptUntil = ({ price, refunds }: Order, time: Date | undefined) =>
  minus(
    price,
    sumOf(refunds.flatMap(({ requestedAt, amount }) => (!time || requestedAt <= time ? amount : []))),
  );

/** What the technician gives back for each refund that came after the money was booked. */
export function reversalsOf({ order, bookedAt }: Payout) {
  return order.refunds.flatMap(({ requestedAt, completedAt, refundNo, id }) => {
    if (!bookedAt || !completedAt || requestedAt <= bookedAt) return [];
    const before = payoutOf(keptUntil(order, new Date(requestedAt.getTime() - 1))).net;
    const after = payoutOf(keptUntil(order, requestedAt)).net;
    return { id, refundNo, at: completedAt, amount: minus(before, after) };
  });
}
