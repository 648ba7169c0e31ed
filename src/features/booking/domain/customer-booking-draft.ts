import { ApiException } from '#api/client/errors.ts';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { CreateCustomerOrderRequest, PaymentChoice } from '#api/customer-orders-models.ts';
import type { CustomerWorkerModel, FareEstimateModel } from '#api/customer-workers-models.ts';
import { type AsyncValue, effectOf } from '#runtime/providers/index.ts';
import { type BookingTime, bookingTransitAvailable, isBookingTimeAllowed } from './booking-time-rules.ts';

/** What a customer is about to book. */
export interface CustomerBookingDraft extends BookingTime {
  readonly address?: CustomerAddressModel | undefined;
  readonly serviceItemId: string;
  readonly worker?: CustomerWorkerModel | undefined;
  /** `TAXI` or `TRANSIT`; empty when the technician has no way to come at that time. */
  readonly travelMode: string;
  readonly quantity: number;
  readonly couponId?: string | undefined;
  readonly customerRemark: string;
}

/** What has to be known before a booking can be sent. */
export interface BookingChecks {
  readonly isAddressBusy: boolean;
  readonly leadMinutes: number;
  /** Who can come at that time. */
  readonly workers: AsyncValue<readonly CustomerWorkerModel[]> | undefined;
  readonly fare: AsyncValue<FareEstimateModel> | undefined;
}

/** The first reason why the booking can't be sent yet, as the customer reads it. `now` is the backend's time. */
export function validationMessage(
  draft: CustomerBookingDraft,
  { isAddressBusy, leadMinutes, workers, fare }: BookingChecks,
  now: Date,
): string | undefined {
  const { address, worker, date, startTime, travelMode } = draft;
  if (!address) return '请选择服务地址';
  if (!address.locationReady) return '请先完善服务地址的准确位置';
  if (isAddressBusy) return '正在确认服务地址，请稍后再试';
  if (!worker) return '请选择服务技师';
  if (!startTime) return '请选择服务时间';
  if (!isBookingTimeAllowed(date, leadMinutes, startTime, now)) {
    return tooCloseText(leadMinutes);
  }
  if (isBeingLoaded(workers)) return '正在确认服务技师档期，请稍后再试';
  if (workers?.hasError) return '服务技师档期加载失败，请稍后重试';
  if (!workerAvailable(draft, workers)) return '该服务技师当前时段不可预约，请重新选择';
  if (usableTravelModes(draft).length === 0) return '技师在当前时段没有可用出行方式，请更换时间或技师';
  if (!['TAXI', 'TRANSIT'].includes(travelMode)) return '请选择出行方式';
  if (travelMode === 'TRANSIT' && !bookingTransitAvailable(startTime)) {
    return '当前服务时间不可选择公交 / 地铁，请重新选择';
  }
  return fareProblem(fare);
}

export function fareProblem(fare: BookingChecks['fare']): string | undefined {
  if (isBeingLoaded(fare)) return '正在计算出行费，请稍后再试';
  return !fare?.hasValue || fare.hasError ? '出行费计算失败，请点击预计出行费重试' : undefined;
}

export const tooCloseText = (leadMinutes: number) => `预约时间至少需要提前 ${leadMinutes} 分钟，请重新选择`;

/** Its outcome isn't known yet. After a failure the next tries run behind its message. */
export const isBeingLoaded = (load: AsyncValue<unknown> | undefined) =>
  load?.loading === true && !load.retrying;

export const workerAvailable = (
  { worker, startTime }: CustomerBookingDraft,
  workers: BookingChecks['workers'],
) =>
  worker !== undefined &&
  startTime !== '' &&
  (workers?.value ?? []).some(({ workerNo }) => workerNo === worker.workerNo);

/** The ways in which the technician can come at the chosen time. */
export const usableTravelModes = ({
  worker,
  startTime,
}: Pick<CustomerBookingDraft, 'worker' | 'startTime'>) =>
  (worker?.supportedTravelModes ?? ['TAXI', 'TRANSIT']).filter(
    (mode) => mode !== 'TRANSIT' || bookingTransitAvailable(startTime),
  );

/** The visit whose way costs something, once enough of it is chosen. */
export function fareQuery({ address, worker, date, startTime, travelMode }: CustomerBookingDraft) {
  if (!worker || !address?.locationReady || !startTime || !travelMode) return undefined;
  return { workerNo: worker.workerNo, addressId: address.id, startTime, travelMode, date };
}

/** The request for a valid draft. */
export function orderRequest(
  draft: CustomerBookingDraft,
  sending: {
    readonly clientRequestId: string;
    readonly fareQuoteId: string;
    readonly paymentClientScene?: PaymentChoice | undefined;
  },
): CreateCustomerOrderRequest {
  const { address, worker, customerRemark, ...booking } = draft;
  if (!address || !worker) throw new TypeError('A booking without an address or a technician can’t be sent');
  return {
    ...booking,
    ...sending,
    addressId: address.id,
    workerNo: worker.workerNo,
    customerRemark: customerRemark || undefined,
  };
}

/** Whether two drafts are the same booking, also to the technician who reads the address. */
export const matchesOrder = (one: CustomerBookingDraft, other: CustomerBookingDraft) =>
  orderKey(one) === orderKey(other);

/** What makes a booking another one. */
export const orderKey = ({ address, worker, ...booking }: CustomerBookingDraft) =>
  JSON.stringify([
    worker?.workerNo,
    booking.serviceItemId,
    booking.date,
    booking.startTime,
    booking.travelMode,
    booking.quantity,
    booking.couponId,
    booking.customerRemark,
    address?.id,
    address?.formattedAddress,
    address?.mapAddress,
    address?.doorplate,
    address?.latitude,
    address?.longitude,
    address?.contactName,
    address?.contactGender,
    address?.contactPhone,
  ]);

/** The order waits for its payment, which couldn't be begun. */
const refusalsOfPayment = [
  'PAYMENT_INITIATION_IN_PROGRESS',
  'PAYMENT_INITIATION_SUPERSEDED',
  'PAYMENT_INITIATION_CONTEXT_CONFLICT',
  'ALIPAY_PAYMENT_NOT_CONFIGURED',
];
const refusalsAfterCreation = [...refusalsOfPayment, 'ORDER_PAYMENT_EXPIRED', 'ORDER_PAYMENT_NOT_PENDING'];

export const hasUnpaidOrder = ({ error }: ApiException) => refusalsOfPayment.includes(error.code);

/** Whether the backend has said no. An answer that got lost says nothing. */
export const isRefusal = (error: unknown): error is ApiException =>
  error instanceof ApiException && error.effect !== 'unknown';

/** Whether there may be an order although its creation has failed. Without any network nothing was sent. */
export const bookingMayHaveCreatedOrder = (error: unknown) =>
  isRefusal(error) ? refusalsAfterCreation.includes(error.error.code) : effectOf(error) !== 'none';

const refusalsOfScene = [
  'WORKER_ALIPAY_NOT_READY',
  'WORKER_RECEIVING_ACCOUNT_NOT_READY',
  'PAYMENT_SCENE_NOT_SUPPORTED',
  'ALIPAY_PAYMENT_NOT_CONFIGURED',
  'PAYMENT_WECHAT_AUTHORIZATION_REQUIRED',
];

/** Whether the customer has to choose another way to pay. */
export const bookingPaymentSceneRejected = (error: unknown) =>
  error instanceof ApiException && refusalsOfScene.includes(error.error.code);
