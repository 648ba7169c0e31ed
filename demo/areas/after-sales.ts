import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type {
  CreateCustomerOrderAfterSaleRequest,
  CustomerOrderAfterSalePageModel,
  CustomerOrderAfterSaleRefundPreviewModel,
} from '#api/customer-after-sales-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerAfterSalePageModel } from '#api/worker-after-sales-models.ts';
import type { WorkerServiceDisputeRefundPreviewModel } from '#api/worker-orders-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { describeForCustomer, describeForWorker } from '../orders/describe-after-sale.ts';
import type { Viewer } from '../orders/describe-order.ts';
import {
  type AfterSale,
  type AfterSaleStep,
  type Incident,
  type Money,
  type Order,
  type Photo,
  type Proposal,
  refundableOf,
  runningAfterSale,
  totalOf,
} from '../orders/order.ts';
import { amountsAfter, type RefundTerms, refundTerms, splitRefund } from '../orders/refund-rules.ts';
import { pageOf } from '../page-of.ts';
import { photosOf } from '../photos.ts';
import { orders } from './orders.ts';
import { portalFeedback } from './portal-feedback.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

const hour = 3_600_000;
const hoursToAnswer = 24;

/** Money back for an order: one side asks, the other answers, and the platform decides where they can't agree. */
export const afterSales = {
  name: 'afterSales',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const time = use(timetable);
    const {
      all: allOrders,
      take,
      refund,
      moveAfterSale,
      moveIncident,
      orderOf,
      named,
      describe,
    } = use(orders);

    const propose = (order: Order, reasonCode: string, reasonText: string | undefined, terms: RefundTerms) =>
      ({
        reasonCode,
        reasonText,
        refund: terms.refund,
        cancellationFeeCents: terms.cancellationFeeCents,
        orderStatus: order.status,
        createdAt: time.now(),
      }) satisfies Proposal;

    const begin = (
      order: Order,
      proposal: Proposal,
      start: Pick<AfterSale, 'initiator' | 'status'> & { readonly incident?: Incident },
    ): AfterSale => {
      if (runningAfterSale(order)) throw new Refusal(409, 'AFTER_SALE_IN_PROGRESS', '订单已有正在处理的售后');
      const afterSale: AfterSale = {
        ...start,
        id: `SH${order.orderNo.slice(2)}${order.afterSales.length + 1}`,
        order,
        paid: refundableOf(order),
        proposals: [proposal],
        answers: [],
        updatedAt: time.now(),
      };
      order.afterSales.push(afterSale);
      use(orders).notify(order, 'AFTER_SALE');
      return afterSale;
    };

    /** The terms of an application: what the rules say, or the amount that the customer asks for. */
    const termsOf = (order: Order, request: CreateCustomerOrderAfterSaleRequest): RefundTerms => {
      const terms = refundTerms(order, request.reasonCode, time.now());
      const { requestedRefundAmountCents: cents } = request;
      if (!terms.amountEditable || cents === undefined) return terms;
      if (cents < 1 || cents > totalOf(refundableOf(order))) {
        throw new Refusal(422, 'REFUND_AMOUNT_INVALID', '退款金额不能超过剩余可退金额');
      }
      return { ...terms, refund: splitRefund(order, cents) };
    };

    const apply = (order: Order, request: CreateCustomerOrderAfterSaleRequest) => {
      const { afterSaleApplyDeadlineAt: until } = describe(order, 'customer');
      const isOnSite = ['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(order.status);
      if (!isOnSite && !(until && new Date(until) > time.now())) {
        throw new Refusal(409, 'AFTER_SALE_NOT_ALLOWED', '当前订单无法申请售后');
      }
      const proposal = propose(order, request.reasonCode, request.reasonText, termsOf(order, request));
      return begin(order, proposal, { initiator: 'CUSTOMER', status: 'WAITING_WORKER' });
    };

    /** The money goes back. A visit that hasn't begun is over with that, and one that is refunded in full too. */
    const grant = (afterSale: AfterSale, step: AfterSaleStep, amount?: Money) => {
      const { order, incident, proposals } = afterSale;
      const approved = amount ?? (proposals.at(-1) as Proposal).refund;
      moveAfterSale(afterSale, step);
      afterSale.approved = approved;
      const isAll = totalOf(approved) >= totalOf(refundableOf(order));
      if (['EN_ROUTE', 'ARRIVED'].includes(order.status) || (order.status === 'IN_SERVICE' && isAll)) {
        order.cancelType = incident ? 'CUSTOMER_UNREACHABLE' : 'AFTER_SALE';
        take(order, 'breakOff');
      }
      if (totalOf(approved) > 0) {
        afterSale.refund = refund(order, approved);
      } else {
        moveAfterSale(afterSale, 'refundArrives');
        if (incident) moveIncident(order, incident, 'refundArrives');
      }
    };

    const answer = (
      afterSale: AfterSale,
      decision: string,
      statement: string,
      photos: readonly Photo[] = [],
    ) => {
      if (decision === 'AGREE') {
        grant(afterSale, 'technicianAgrees');
      } else {
        moveAfterSale(afterSale, 'technicianRefuses');
        afterSale.answerUntil = new Date(time.now().getTime() + hoursToAnswer * hour);
        const refusedAt = afterSale.updatedAt;
        time.in(hoursToAnswer * hour, () => {
          if (afterSale.updatedAt === refusedAt) close(afterSale, 'EXPIRED');
        });
      }
      afterSale.answers.push({ id: randomUUID(), decision, statement, photos, createdAt: time.now() });
    };

    const close = (afterSale: AfterSale, closeReason: string) => {
      moveAfterSale(afterSale, 'withdraw');
      afterSale.closeReason = closeReason;
      afterSale.closedAt = time.now();
    };

    const disputeTerms = (order: Order, responsibility: string) => {
      const reasonCode =
        responsibility === 'WORKER' ? 'WORKER_CAUSED_CANCELLATION' : 'CUSTOMER_PERSONAL_REASON';
      return { reasonCode, terms: refundTerms(order, reasonCode, time.now()) };
    };

    const dispute = (order: Order, responsibility: string, reasonText: string | undefined) => {
      const { reasonCode, terms } = disputeTerms(order, responsibility);
      return begin(order, propose(order, reasonCode, reasonText, terms), {
        initiator: 'WORKER',
        status: 'WAITING_CUSTOMER',
      });
    };

    const decide = (afterSale: AfterSale, isApproved: boolean, adminNote?: string, cents?: number) => {
      const { order, incident } = afterSale;
      afterSale.adminNote = adminNote;
      afterSale.reviewedAt = time.now();
      if (incident) {
        incident.adminNote = adminNote;
        incident.reviewedAt = time.now();
        moveIncident(order, incident, isApproved ? 'approve' : 'reject');
      }
      if (!isApproved) moveAfterSale(afterSale, 'platformRejects');
      else grant(afterSale, 'platformApproves', cents === undefined ? undefined : splitRefund(order, cents));
    };

    const afterSalesOf = (accountId: string, viewer: Viewer) =>
      allOrders
        .filter(
          ({ customer, technician }) =>
            accountId === (viewer === 'customer' ? customer.id : technician.accountId),
        )
        .flatMap((order) => order.afterSales)
        .sort((one, other) => other.proposals[0].createdAt.getTime() - one.proposals[0].createdAt.getTime());

    const mine = (c: Context, viewer: Viewer) => {
      const afterSale = afterSalesOf(accountOf(c).id, viewer).find(
        ({ id }) => id === c.req.param('afterSaleId'),
      );
      if (!afterSale) throw new Refusal(404, 'AFTER_SALE_NOT_FOUND', '售后记录不存在');
      return afterSale;
    };
    const found = (c: Context, viewer: Viewer) => {
      const { keyword = '', status } = c.req.query();
      return afterSalesOf(accountOf(c).id, viewer).filter(
        (afterSale) =>
          (!status || afterSale.status === status) &&
          `${afterSale.id} ${afterSale.order.orderNo}`.includes(keyword),
      );
    };

    api.get('/customer/after-sales', (c) =>
      succeed(
        c,
        pageOf(c, found(c, 'customer'), describeForCustomer) satisfies WireOf<
          typeof CustomerOrderAfterSalePageModel
        >,
      ),
    );
    api.get('/customer/after-sales/:afterSaleId', (c) =>
      succeed(c, describeForCustomer(mine(c, 'customer'))),
    );
    api.get('/customer/orders/:orderId/after-sales/refund-preview', (c) => {
      const order = orderOf(c, 'customer');
      const reasonCode = c.req.query('reasonCode') ?? '';
      const terms = refundTerms(order, reasonCode, time.now());
      return succeed(c, {
        reasonCode,
        amountEditable: terms.amountEditable,
        ...previewOf(order, terms),
        remainingServiceRefundableCents: refundableOf(order).serviceCents,
        remainingFareRefundableCents: refundableOf(order).fareCents,
      } satisfies WireOf<typeof CustomerOrderAfterSaleRefundPreviewModel>);
    });
    api.post('/customer/orders/:orderId/after-sales', async (c) => {
      const order = orderOf(c, 'customer');
      return succeed(c, describeForCustomer(apply(order, await c.req.json())));
    });

    const customerStep = (action: string, act: (afterSale: AfterSale, body: never) => void) =>
      api.post(`/customer/after-sales/:afterSaleId/${action}`, async (c) => {
        const afterSale = mine(c, 'customer');
        act(afterSale, (await c.req.json().catch(() => ({}))) as never);
        return succeed(c, describeForCustomer(afterSale));
      });
    customerStep('resubmit', (afterSale, request: CreateCustomerOrderAfterSaleRequest) => {
      const { order, proposals } = afterSale;
      const terms = termsOf(order, request);
      moveAfterSale(afterSale, 'customerTriesAgain');
      proposals.push(propose(order, request.reasonCode, request.reasonText, terms));
    });
    customerStep('withdraw', (afterSale) => close(afterSale, 'CUSTOMER_WITHDREW'));
    customerStep('platform-intervention', (afterSale) => {
      moveAfterSale(afterSale, 'customerAsksPlatform');
      const { appeal, attend } = use(portalFeedback);
      attend(appeal(afterSale.order, afterSale.proposals.at(-1)?.reasonText ?? '对退款结果有异议'));
    });
    customerStep('cancellation-response', (afterSale, { decision }: { decision: string }) =>
      decision === 'AGREE' ? grant(afterSale, 'customerAgrees') : moveAfterSale(afterSale, 'customerRefuses'),
    );

    api.get('/worker/after-sales', (c) =>
      succeed(
        c,
        pageOf(c, found(c, 'worker'), describeForWorker) satisfies WireOf<typeof WorkerAfterSalePageModel>,
      ),
    );
    api.get('/worker/after-sales/:afterSaleId', (c) => succeed(c, describeForWorker(mine(c, 'worker'))));
    api.post('/worker/after-sales/:afterSaleId/response', async (c) => {
      const afterSale = mine(c, 'worker');
      const { decision, statement } = await c.req.parseBody();
      answer(afterSale, String(decision), String(statement ?? ''), await photosOf(c));
      return succeed(c, describeForWorker(afterSale));
    });
    api.post('/worker/after-sales/:afterSaleId/withdraw', (c) => {
      const afterSale = mine(c, 'worker');
      if (!describeForWorker(afterSale).canWithdrawCancellation) {
        throw new Refusal(409, 'STATE_CHANGED', '申请状态已更新，无法撤回');
      }
      close(afterSale, 'WORKER_WITHDREW');
      return succeed(c, describeForWorker(afterSale));
    });
    api.post('/worker/after-sales/:afterSaleId/cancellation-review', (c) => {
      const afterSale = mine(c, 'worker');
      moveAfterSale(afterSale, 'technicianAsksPlatform');
      return succeed(c, describeForWorker(afterSale));
    });
    api.get('/worker/after-sales/:afterSaleId/evidence/:photoId/content', (c) => {
      const photos = mine(c, 'worker').answers.flatMap((given) => given.photos);
      const photo = photos.find(({ id }) => id === c.req.param('photoId'));
      if (!photo) throw new Refusal(404, 'EVIDENCE_NOT_FOUND', '图片不存在');
      return c.body(photo.bytes, 200, { 'Content-Type': photo.type });
    });

    api.get('/worker/orders/:orderId/service-disputes/refund-preview', (c) => {
      const order = orderOf(c, 'worker');
      const { terms } = disputeTerms(order, c.req.query('responsibility') ?? '');
      const { compensation } = amountsAfter(refundableOf(order), terms.refund);
      return succeed(c, {
        ...previewOf(order, terms),
        compensationServiceCents: compensation.serviceCents,
        compensationFareCents: compensation.fareCents,
      } satisfies WireOf<typeof WorkerServiceDisputeRefundPreviewModel>);
    });
    api.post('/worker/orders/:orderId/service-disputes', async (c) => {
      const order = orderOf(c, 'worker');
      const { responsibility, reasonText } = await c.req.json();
      if (!['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'].includes(order.status)) {
        throw new Refusal(409, 'STATE_CHANGED', '订单状态已更新，当前无法申请取消');
      }
      return succeed(c, describeForWorker(dispute(order, responsibility, reasonText)));
    });

    const running = (orderId: string) => {
      const afterSale = runningAfterSale(named(orderId));
      if (!afterSale) throw new Error(`No after-sale runs for ${orderId}`);
      return afterSale;
    };
    return {
      begin,
      propose,
      close,
      apply,
      answer,
      dispute,
      decide,
      actions: {
        /** The customer asks for money back; the answer is the after-sale's id. */
        apply: (orderId: string, request: CreateCustomerOrderAfterSaleRequest) =>
          apply(named(orderId), request).id,
        /** The technician answers. */
        answer: (orderId: string, decision: 'AGREE' | 'REJECT', statement = '已与客户沟通') =>
          answer(running(orderId), decision, statement),
        /** The technician wants to cancel the visit at the door. */
        dispute: (orderId: string, responsibility: 'WORKER' | 'CUSTOMER', reasonText = '双方已当面确认') =>
          dispute(named(orderId), responsibility, reasonText).id,
        /** The platform decides, also about a customer who couldn't be reached. */
        decide: (orderId: string, isApproved: boolean, adminNote?: string, cents?: number) =>
          decide(running(orderId), isApproved, adminNote, cents),
      },
    };
  },
} satisfies Area;

const previewOf = (order: Order, { refund, cancellationFeeCents }: RefundTerms) => ({
  cancellationFeeCents,
  refundAmountCents: totalOf(refund),
  serviceRefundCents: refund.serviceCents,
  fareRefundCents: refund.fareCents,
  remainingRefundableAmountCents: totalOf(refundableOf(order)),
});
