import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { DemoAccount } from '../areas/sessions.ts';
import type { Steps } from '../state-machine.ts';
import type { Point } from '../world/places.ts';
import type { ServiceItem } from '../world/services.ts';
import type { Technician } from '../world/technicians.ts';

/** The two parts of every amount of an order, in cents. */
export interface Money {
  readonly serviceCents: number;
  readonly fareCents: number;
}

export const nothingPaid: Money = { serviceCents: 0, fareCents: 0 };
export const totalOf = ({ serviceCents, fareCents }: Money) => serviceCents + fareCents;
export const sumOf = (amounts: readonly Money[]): Money => ({
  serviceCents: amounts.reduce((sum, { serviceCents }) => sum + serviceCents, 0),
  fareCents: amounts.reduce((sum, { fareCents }) => sum + fareCents, 0),
});
export const minus = (one: Money, other: Money): Money => ({
  serviceCents: one.serviceCents - other.serviceCents,
  fareCents: one.fareCents - other.fareCents,
});

export type OrderStatus =
  | 'PENDING_PAYMENT'
  | 'PENDING_WORKER_ACCEPTANCE'
  | 'ACCEPTED'
  | 'EN_ROUTE'
  | 'ARRIVED'
  | 'IN_SERVICE'
  | 'COMPLETED'
  | 'CANCELLED';

export const orderSteps = {
  pay: [['PENDING_PAYMENT'], 'PENDING_WORKER_ACCEPTANCE'],
  accept: [['PENDING_WORKER_ACCEPTANCE'], 'ACCEPTED'],
  depart: [['ACCEPTED'], 'EN_ROUTE'],
  arrive: [['EN_ROUTE'], 'ARRIVED'],
  start: [['ARRIVED'], 'IN_SERVICE'],
  complete: [['IN_SERVICE'], 'COMPLETED'],
  /** By the customer before the technician sets off, by the technician's refusal, or by a deadline. */
  cancel: [['PENDING_PAYMENT', 'PENDING_WORKER_ACCEPTANCE', 'ACCEPTED'], 'CANCELLED'],
  /** By a refund that both sides or the platform agreed to. */
  breakOff: [['EN_ROUTE', 'ARRIVED', 'IN_SERVICE'], 'CANCELLED'],
} as const satisfies Steps<OrderStatus>;
export type OrderStep = keyof typeof orderSteps;

export const paymentSteps = {
  succeed: [['CREATED', 'PROCESSING'], 'SUCCEEDED'],
  fail: [['CREATED', 'PROCESSING'], 'FAILED'],
  /** The customer gave up, or began to pay in another way. */
  close: [['CREATED'], 'CLOSED'],
  /** Nobody can say yet what became of it. */
  leaveOpen: [['CREATED'], 'PROCESSING'],
} as const satisfies Steps<PaymentStatus>;
export type PaymentStep = keyof typeof paymentSteps;
type PaymentStatus = 'CREATED' | 'PROCESSING' | 'SUCCEEDED' | 'FAILED' | 'CLOSED';

export interface Payment {
  readonly id: string;
  readonly paymentNo: string;
  readonly scene: string;
  status: PaymentStatus;
  paidAt?: Date;
}

export const refundSteps = {
  succeed: [['PROCESSING'], 'SUCCEEDED'],
  fail: [['PROCESSING'], 'FAILED'],
} as const satisfies Steps<RefundStatus>;
export type RefundStep = keyof typeof refundSteps;
type RefundStatus = 'PROCESSING' | 'SUCCEEDED' | 'FAILED';

export interface Refund {
  readonly id: string;
  readonly refundNo: string;
  readonly amount: Money;
  readonly requestedAt: Date;
  status: RefundStatus;
  completedAt?: Date;
}

type AfterSaleStatus =
  | 'PREPARING'
  | 'UNDER_REVIEW'
  | 'WAITING_CUSTOMER'
  | 'CUSTOMER_REJECTED'
  | 'WAITING_WORKER'
  | 'WORKER_REJECTED'
  | 'REFUNDING'
  | 'REFUND_FAILED'
  | 'REFUNDED'
  | 'REJECTED'
  | 'CLOSED';

export const afterSaleSteps = {
  technicianRefuses: [['WAITING_WORKER'], 'WORKER_REJECTED'],
  customerRefuses: [['WAITING_CUSTOMER'], 'CUSTOMER_REJECTED'],
  technicianAgrees: [['WAITING_WORKER'], 'REFUNDING'],
  customerAgrees: [['WAITING_CUSTOMER'], 'REFUNDING'],
  customerTriesAgain: [['WORKER_REJECTED'], 'WAITING_WORKER'],
  customerAsksPlatform: [['WORKER_REJECTED'], 'UNDER_REVIEW'],
  technicianAsksPlatform: [['CUSTOMER_REJECTED'], 'UNDER_REVIEW'],
  technicianSubmitsRecord: [['PREPARING'], 'UNDER_REVIEW'],
  platformApproves: [['UNDER_REVIEW'], 'REFUNDING'],
  platformRejects: [['UNDER_REVIEW'], 'REJECTED'],
  refundArrives: [['REFUNDING'], 'REFUNDED'],
  refundFails: [['REFUNDING'], 'REFUND_FAILED'],
  withdraw: [
    [
      'PREPARING',
      'UNDER_REVIEW',
      'WAITING_CUSTOMER',
      'CUSTOMER_REJECTED',
      'WAITING_WORKER',
      'WORKER_REJECTED',
    ],
    'CLOSED',
  ],
} as const satisfies Steps<AfterSaleStatus>;
export type AfterSaleStep = keyof typeof afterSaleSteps;

/** One round of the negotiation. */
export interface Proposal {
  readonly reasonCode: string;
  readonly reasonText?: string;
  readonly refund: Money;
  readonly cancellationFeeCents: number;
  readonly orderStatus: OrderStatus;
  readonly createdAt: Date;
}

export interface AfterSale {
  readonly id: string;
  readonly order: Order;
  readonly initiator: 'CUSTOMER' | 'WORKER';
  /** What was paid and not yet given back when it began. */
  readonly paid: Money;
  /** The last one counts. */
  readonly proposals: [Proposal, ...Proposal[]];
  readonly answers: {
    readonly id: string;
    readonly decision: string;
    readonly statement: string;
    readonly createdAt: Date;
    readonly photos: readonly Photo[];
  }[];
  /** The customer couldn't be reached at the door. */
  readonly incident?: Incident;
  status: AfterSaleStatus;
  updatedAt: Date;
  /** Until when the customer may go on after a refusal. */
  answerUntil?: Date;
  reviewedAt?: Date;
  adminNote?: string;
  approved?: Money;
  closedAt?: Date;
  closeReason?: string;
  refund?: Refund;
}

export interface Photo {
  readonly id: string;
  readonly type: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

type IncidentStatus =
  'WAITING' | 'SUBMITTED' | 'APPROVED_REFUNDING' | 'FAILED' | 'RESOLVED' | 'CANCELLED' | 'REJECTED';

export const incidentSteps = {
  submit: [['WAITING'], 'SUBMITTED'],
  customerTurnsUp: [['WAITING', 'SUBMITTED'], 'CANCELLED'],
  approve: [['SUBMITTED'], 'APPROVED_REFUNDING'],
  reject: [['SUBMITTED'], 'REJECTED'],
  refundArrives: [['APPROVED_REFUNDING'], 'RESOLVED'],
  refundFails: [['APPROVED_REFUNDING'], 'FAILED'],
} as const satisfies Steps<IncidentStatus>;
export type IncidentStep = keyof typeof incidentSteps;

/** The technician stands at the door, and nobody opens. */
export interface Incident {
  readonly id: string;
  readonly startedAt: Date;
  readonly waitUntil: Date;
  status: IncidentStatus;
  description?: string;
  photos: readonly Photo[];
  submittedAt?: Date;
  reviewedAt?: Date;
  resolvedAt?: Date;
  adminNote?: string;
}

/** An order with everything that hangs on it. */
export interface Order {
  readonly id: string;
  readonly orderNo: string;
  readonly customer: DemoAccount;
  readonly technician: Technician;
  readonly service: ServiceItem;
  readonly quantity: number;
  readonly address: WireOf<typeof CustomerAddressModel>;
  readonly travelMode: string;
  readonly remark?: string;
  readonly startAt: Date;
  readonly price: Money;
  readonly couponId?: string;
  readonly createdAt: Date;
  /** The customer shows it to the technician at the door. */
  readonly serviceCode: string;
  requireServiceCode: boolean;
  status: OrderStatus;
  revision: string;
  cancelType?: string;
  /** When each step was taken. */
  readonly at: { [Step in OrderStep]?: Date };
  /** The technician has left before the end. */
  endedAt?: Date;
  reviewedAt?: Date;
  position?: Point & { readonly accuracyMeters: number; readonly acquiredAt: string };
  readonly payments: Payment[];
  readonly refunds: Refund[];
  readonly afterSales: AfterSale[];
}

export const endOf = ({ startAt, service, quantity }: Pick<Order, 'startAt' | 'service' | 'quantity'>) =>
  new Date(startAt.getTime() + service.durationMinutes * quantity * 60_000);

/** What can still be given back. Money that is on its way counts as gone. */
export function refundableOf({ price, refunds }: Order): Money {
  return minus(price, sumOf(refunds.map(({ amount }) => amount)));
}

const settled: readonly AfterSaleStatus[] = ['REFUNDED', 'REJECTED', 'CLOSED'];
const aboutMoney: readonly AfterSaleStatus[] = ['REFUNDING', 'REFUND_FAILED'];

/** The last time that nobody opened the door. */
export const lastIncident = ({ afterSales }: Order) =>
  afterSales.flatMap(({ incident }) => incident ?? []).at(-1);

export const runningAfterSale = ({ afterSales }: Order) =>
  afterSales.find(({ status }) => !settled.includes(status));

/** A running after-sale, then the refunds, else the status. */
export function displayStatusOf(order: Order): string {
  const running = runningAfterSale(order)?.status;
  // While the technician merely tries to reach the customer, the visit may still come about.
  if (running && running !== 'PREPARING' && !aboutMoney.includes(running)) return 'AFTER_SALE_PROCESSING';
  const { refunds, price, status } = order;
  if (refunds.some((refund) => refund.status === 'PROCESSING')) return 'REFUNDING';
  if (refunds.some((refund) => refund.status === 'FAILED')) return 'REFUND_FAILED';
  const refunded = totalOf(sumOf(refunds.map(({ amount }) => amount)));
  if (refunded === 0) return status;
  return refunded >= totalOf(price) ? 'REFUND_SUCCEEDED' : 'PARTIAL_REFUND_SUCCEEDED';
}
