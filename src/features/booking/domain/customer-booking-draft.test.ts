/*
 * Checks what keeps a draft from being sent, what its request contains, when two drafts are the
 * same booking and which failures may leave an order behind. The tests share one draft and one set
 * of checks that pass validation, and vary them through spreads, so that a row shows just what
 * differs.
 */
import { expect, test } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { CustomerWorkerModel, type FareEstimateModel } from '#api/customer-workers-models.ts';
import { AsyncValue } from '#runtime/providers/index.ts';
import {
  type BookingChecks,
  bookingMayHaveCreatedOrder,
  type CustomerBookingDraft,
  matchesOrder,
  orderRequest,
  validationMessage,
} from './customer-booking-draft.ts';

/**
 * With the lead of 120 minutes below, the earliest start is 12:05 on this day: the table refuses
 * 12:00 and accepts 12:05.
 */
const now = new Date('2027-01-31T10:05');
/**
 * The cast lets the address carry only the fields that these tests need.
 */
const address = { id: 'home', locationReady: true, doorplate: '1203' } as CustomerAddressModel;
const worker = CustomerWorkerModel.fromJson({
  accountId: 'account',
  workerNo: 'W1',
  displayName: '沈知夏',
  distanceMeters: 0,
  services: [],
});
const draft: CustomerBookingDraft = {
  address,
  serviceItemId: 'service',
  worker,
  date: '2027-01-31',
  startTime: '14:00',
  travelMode: 'TAXI',
  quantity: 1,
  customerRemark: '',
};
const checks: BookingChecks = {
  isAddressBusy: false,
  leadMinutes: 120,
  workers: AsyncValue.of([worker]),
  fare: AsyncValue.of({} as FareEstimateModel),
};

// The rows follow the order of the checks, since the first problem found decides the message. A
// failed load that is being retried keeps its failure message instead of going back to the one for
// waiting. The technician who supports only `TRANSIT` is a copy, yet counts as available because
// `workerNo` is compared; at 22:30 that leaves no way to travel.
test.each<[string | undefined, Partial<CustomerBookingDraft>, Partial<BookingChecks>]>([
  [undefined, {}, {}],
  ['请选择服务地址', { address: undefined, worker: undefined }, {}],
  ['请先完善服务地址的准确位置', { address: { ...address, locationReady: false } }, {}],
  ['正在确认服务地址，请稍后再试', { worker: undefined }, { isAddressBusy: true }],
  ['请选择服务技师', { worker: undefined }, {}],
  ['请选择服务时间', { startTime: '' }, {}],
  ['预约时间至少需要提前 120 分钟，请重新选择', { startTime: '12:00' }, {}],
  [undefined, { startTime: '12:05' }, {}],
  ['正在确认服务技师档期，请稍后再试', {}, { workers: AsyncValue.of([worker]).toLoading() }],
  ['服务技师档期加载失败，请稍后重试', {}, { workers: AsyncValue.of([worker]).toFailed('offline') }],
  [
    '服务技师档期加载失败，请稍后重试',
    {},
    { workers: checks.workers?.toFailed('offline', true).toLoading() },
  ],
  ['该服务技师当前时段不可预约，请重新选择', {}, { workers: AsyncValue.of([]) }],
  [
    '技师在当前时段没有可用出行方式，请更换时间或技师',
    { worker: { ...worker, supportedTravelModes: ['TRANSIT'] }, startTime: '22:30', travelMode: '' },
    {},
  ],
  ['请选择出行方式', { travelMode: '' }, {}],
  [undefined, { travelMode: 'TRANSIT', startTime: '21:30' }, {}],
  ['当前服务时间不可选择公交 / 地铁，请重新选择', { travelMode: 'TRANSIT', startTime: '22:00' }, {}],
  ['正在计算出行费，请稍后再试', {}, { fare: checks.fare?.toLoading() }],
  ['出行费计算失败，请点击预计出行费重试', {}, { fare: checks.fare?.toFailed('offline') }],
  ['出行费计算失败，请点击预计出行费重试', {}, { fare: undefined }],
])('says %s', (message, changes, known) => {
  expect(validationMessage({ ...draft, ...changes }, { ...checks, ...known }, now)).toBe(message);
});

// The trip through JSON drops keys that are undefined, such as the empty remark, so the comparison
// is with what would be sent. The written remark keeps its outer spaces.
test('an order says nothing of an empty remark, and keeps a written one as it is', () => {
  const sending = { clientRequestId: 'ios_1', fareQuoteId: 'quote' };
  expect(JSON.parse(JSON.stringify(orderRequest(draft, sending)))).toEqual({
    clientRequestId: 'ios_1',
    serviceItemId: 'service',
    workerNo: 'W1',
    addressId: 'home',
    date: '2027-01-31',
    startTime: '14:00',
    travelMode: 'TAXI',
    quantity: 1,
    fareQuoteId: 'quote',
  });
  const remarked = { ...draft, customerRemark: ' 请敲门 ' };
  expect(orderRequest(remarked, sending)).toMatchObject({ customerRemark: ' 请敲门 ' });
});

test('a booking is another one once the technician would read another address', () => {
  // `isDefault` isn't part of the order key, whereas the doorplate and the coupon are.
  expect(matchesOrder(draft, { ...draft, address: { ...address, isDefault: true } })).toBe(true);
  expect(matchesOrder(draft, { ...draft, address: { ...address, doorplate: '1204' } })).toBe(false);
  expect(matchesOrder(draft, { ...draft, couponId: 'coupon' })).toBe(false);
});

const refusal = (status: number, code: string) =>
  new ApiException(status, { code, message: '', requestId: '' });
// The code decides only when the refusal is certain. `WORKER_TIME_UNAVAILABLE` rules out an order
// with 422 but not with 408, and a 503 leaves it open whatever its code. A lost connection does
// too, unless its effect is known to be `none`.
test.each([
  [refusal(422, 'WORKER_TIME_UNAVAILABLE'), false],
  [refusal(409, 'PAYMENT_INITIATION_IN_PROGRESS'), true],
  [refusal(408, 'WORKER_TIME_UNAVAILABLE'), true],
  [refusal(503, 'BUSY'), true],
  [new ApiConnectionException(), true],
  [new ApiConnectionException(undefined, { effect: 'none' }), false],
])('%o: there may be an order: %s', (error, mayExist) => {
  expect(bookingMayHaveCreatedOrder(error)).toBe(mayExist);
});
