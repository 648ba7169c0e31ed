/*
 * Works out what an unreachable customer pays and gets back, and how both sides read it. Callers
 * ask isUnreachableFeeCase first, as the class doesn't check that itself. The factories worker and
 * customer bring two different models into one UnreachableFee, from which the getters derive
 * everything anew without changing it. Amounts start at refundCents: the fee is what remains of
 * the payment, and the breakdown splits that fee. The wording starts at approved and
 * endedWithoutFee, which exclude each other.
 */
import type {
  CustomerUnreachableFeePlanModel,
  WorkerUnreachableFeePlanModel,
} from '#api/after-sale-amounts-models.ts';
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';

/** What customer and technician both know of an after-sale. */
type AfterSaleOrigin = Pick<
  CustomerOrderAfterSaleModel | WorkerAfterSaleModel,
  'initiatorType' | 'reasonCode' | 'serviceIncidentId'
>;

/** Whether it is about what a customer pays who couldn't be reached at the door. */
export const isUnreachableFeeCase = ({ initiatorType, reasonCode, serviceIncidentId }: AfterSaleOrigin) =>
  reasonCode === 'CUSTOMER_UNREACHABLE' && (initiatorType === 'WORKER' || serviceIncidentId !== undefined);

/** Amounts are in cents. */
interface UnreachableFee {
  /**
   * The status of the after-sale itself. It is a plain string, so the wording below also has to
   * cope with unknown values.
   */
  readonly status: string;
  readonly closeReason?: string;
  /**
   * The upper limit for the refund as well as for the fee.
   */
  readonly paidTotalCents: number;
  readonly requestedRefundAmountCents: number;
  /**
   * Undefined means not decided yet, while 0 is a decision to give nothing back. Test it against
   * undefined, not for truth.
   */
  readonly approvedRefundAmountCents?: number;
  /**
   * The part of the fee that isn't fare.
   */
  readonly emptyOrderFeeCents?: number;
  readonly workerFeePlan?: WorkerUnreachableFeePlanModel;
  readonly customerFeePlan?: CustomerUnreachableFeePlanModel;
}

/** What a customer pays who couldn't be reached at the door, in the same words and amounts for both sides. */
export class UnreachableFeePresentation {
  readonly fee: UnreachableFee;

  constructor(fee: UnreachableFee) {
    this.fee = fee;
  }

  /**
   * Passes no customerFeePlan, so on this side the refund is the approved amount or else the one
   * asked for. The payment is read from the order, and the empty-order fee from the latest entry
   * of the negotiation; an empty history leaves it undefined.
   */
  static worker(afterSale: WorkerAfterSaleModel) {
    const { order, negotiationHistory } = afterSale;
    return new UnreachableFeePresentation({
      status: afterSale.status,
      closeReason: afterSale.closeReason,
      paidTotalCents: order.paidTotalCents,
      requestedRefundAmountCents: afterSale.requestedRefundAmountCents,
      approvedRefundAmountCents: afterSale.approvedRefundAmountCents,
      emptyOrderFeeCents: negotiationHistory.at(-1)?.cancellationFeeCents,
      workerFeePlan: afterSale.workerFeePlan,
    });
  }

  /**
   * The payment comes from the snapshot in the after-sale, not from the order. Without an approved
   * amount that of the refund record takes its place, and the plan's service deduction goes before
   * the fee last negotiated: with 2500 planned and 2000 negotiated, 2500 counts.
   */
  static customer(afterSale: CustomerOrderAfterSaleModel) {
    const { customerFeePlan, negotiationHistory, refund } = afterSale;
    return new UnreachableFeePresentation({
      status: afterSale.status,
      closeReason: afterSale.closeReason,
      paidTotalCents: afterSale.paidTotalCentsSnapshot,
      requestedRefundAmountCents: afterSale.requestedRefundAmountCents,
      approvedRefundAmountCents: afterSale.approvedRefundAmountCents ?? refund?.amountCents,
      emptyOrderFeeCents:
        customerFeePlan?.serviceDeductionCents ?? negotiationHistory.at(-1)?.cancellationFeeCents,
      customerFeePlan,
    });
  }

  /** The technician still waits for the customer. */
  get preparing() {
    return this.fee.status === 'PREPARING';
  }

  /**
   * Takes both an amount and a status past the decision. An amount of 8000 while UNDER_REVIEW
   * isn't approved yet, nor is the status APPROVED without an amount. CLOSED is in the list
   * because a case may close after the fee was settled; the amount tells that from one closed
   * without a fee.
   */
  get approved() {
    return (
      this.fee.approvedRefundAmountCents !== undefined &&
      ['APPROVED', 'REFUNDING', 'REFUND_FAILED', 'REFUNDED', 'CLOSED'].includes(this.fee.status)
    );
  }

  get endedWithoutFee() {
    return this.fee.status === 'REJECTED' || (this.fee.status === 'CLOSED' && !this.approved);
  }

  get refundCents() {
    const { paidTotalCents, requestedRefundAmountCents, approvedRefundAmountCents, customerFeePlan } =
      this.fee;
    // Stays undefined without a plan, so that the next line moves on to the amount asked for.
    const planned = customerFeePlan && paidTotalCents - customerFeePlan.totalDeductionCents;
    // An approved amount counts here even while approved is still false.
    const refund = approvedRefundAmountCents ?? planned ?? requestedRefundAmountCents;
    // Keeps the refund between nothing and the payment. Of 10000 paid, a plan to deduct 12000
    // gives -2000 and so 0, and an approved 12000 becomes 10000.
    return Math.max(0, Math.min(refund, paidTotalCents));
  }

  /** What is kept of the payment. */
  get totalFeeCents() {
    return this.fee.paidTotalCents - this.refundCents;
  }

  /** The two parts of the fee, where they are known and add up to it. */
  get breakdown() {
    const { emptyOrderFeeCents, customerFeePlan, approvedRefundAmountCents, requestedRefundAmountCents } =
      this.fee;
    // A fee smaller than its service part would make the fare negative, as when everything is
    // refunded: 0 kept against 2000.
    if (emptyOrderFeeCents === undefined || this.totalFeeCents < emptyOrderFeeCents) return undefined;
    const fareCents = this.totalFeeCents - emptyOrderFeeCents;
    if (customerFeePlan) {
      // The plan has to agree with the remainder. Of 4000 kept, 2500 for service leave 1500, so a
      // plan that says 500 gets no breakdown.
      if (customerFeePlan.fareDeductionCents !== fareCents) return undefined;
    } else if (this.approved && approvedRefundAmountCents !== requestedRefundAmountCents) {
      // The negotiated fee belongs to the refund that was asked for. If 8000 is approved in place
      // of 7000, nothing tells which part was lowered, and subtracting would claim a fare of 0.
      return undefined;
    }
    return { emptyOrderFeeCents, fareCents };
  }

  get amountLabel() {
    if (this.endedWithoutFee) return '原拟扣款合计';
    return this.approved ? '核定扣款合计' : '拟扣款合计';
  }

  get refundLabel() {
    // Asked first because approved is true for REFUNDED too, and would put money already returned
    // as still due.
    if (this.fee.status === 'REFUNDED') return '已退回用户';
    return this.approved ? '应退回用户' : '预计退回用户';
  }

  get statusLabel() {
    switch (this.fee.status) {
      case 'PREPARING':
        return '等待恢复联系';
      case 'SUBMITTED':
      case 'UNDER_REVIEW':
        return '扣款待平台审核';
      case 'APPROVED':
        return '扣费方案已通过';
      case 'REFUNDING':
        return '扣款已核定，余款退回中';
      case 'REFUND_FAILED':
        return '余款退回异常';
      case 'REFUNDED':
        return '扣款处理完成';
      case 'REJECTED':
        return '扣款申请未通过';
      case 'CLOSED':
        // The approved amount goes before the close reason: a case that closed with a fee must not
        // read as if nothing had been charged.
        if (this.approved) return '扣款处理完成';
        return this.#reconnected ? '已恢复联系' : '扣款申请已关闭';
      default:
        return '扣款处理中';
    }
  }

  /**
   * The side changes the words only while the technician waits or the platform reviews; the other
   * texts serve both.
   */
  hint({ worker = false } = {}) {
    switch (this.fee.status) {
      case 'PREPARING':
        return worker
          ? '请按规则联系客户并现场等待；恢复联系后可结束本次处理。'
          : '技师已到达服务地点，请留意来电并保持电话畅通；恢复联系后本次处理会结束。';
      case 'SUBMITTED':
      case 'UNDER_REVIEW':
        return worker
          ? '你已提交客户失联凭证，平台正在核验。以下为拟扣费方案，审核通过后执行。'
          : '技师反馈到达后无法联系到你，平台正在核验。以下为拟扣费方案，尚未执行扣款。';
      case 'REFUND_FAILED':
        return '扣费方案已核定，但余款退回异常，平台会继续处理。';
      case 'REJECTED':
        return '平台未通过本次扣款申请，本次未执行扣款。';
      case 'CLOSED':
        // Leaves the switch for the closing sentences, which APPROVED, REFUNDING, REFUNDED and any
        // unknown status reach as well.
        if (this.approved) break;
        return this.#reconnected ? '双方已恢复联系，本次未执行扣款。' : '本次扣款申请已关闭，未执行扣款。';
    }
    // Uses the limited refund: 7000 of 10000 promises a remainder, an approved 0 says there is
    // none.
    return this.refundCents > 0
      ? '平台已核定扣费方案，扣除费用后，剩余款项按原支付渠道退回。'
      : '平台已核定扣费方案，本次无剩余款项需要退回。';
  }

  /**
   * Read only once approved has been ruled out, both for the label and for the hint.
   */
  get #reconnected() {
    return this.fee.closeReason === 'CUSTOMER_RECONNECTED';
  }
}

/** What the amount is called that the technician gets for the way. */
export function compensationLabel(plan: WorkerUnreachableFeePlanModel | undefined) {
  // A missing plan and a plan without a status both end up as undefined and read as an estimate.
  // Any status not listed, such as PENDING, counts as still to be settled.
  switch (plan?.compensationStatus) {
    case undefined:
    case 'ESTIMATED':
      return '预计补偿';
    case 'SUCCEEDED':
      return '已结算补偿';
    case 'CANCELLED':
      return '补偿已取消';
    default:
      return '待结算补偿';
  }
}
