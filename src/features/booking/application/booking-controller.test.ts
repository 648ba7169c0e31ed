import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { coupons } from '#demo/areas/coupons.ts';
import { workerServiceAreas } from '#demo/areas/worker-service-areas.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import { availableCustomerCouponsProvider } from '#features/coupon/providers.ts';
import { homeQueryLocationProvider } from '#features/service-location/providers.ts';
import { customerWorkerFirstAvailableProvider } from '#features/workers/providers.ts';
import { dateText } from '#shared/format/dates.ts';
import { validationMessage } from '../domain/customer-booking-draft.ts';
import { enterWorld } from '../testing/customer-in-world.ts';
import { type BookingController, type BookingRequest, createBooking } from './booking-controller.ts';

let world: Awaited<ReturnType<typeof enterWorld>>;
let saved: readonly CustomerAddressModel[];

beforeEach(async () => {
  world = await enterWorld();
  saved = await world.addresses.list();
});
afterEach(() => {
  vi.restoreAllMocks();
  return world.leave();
});

/** Opens a booking of the first service with the first technician near by. */
async function open(changes: Partial<BookingRequest> = {}) {
  const [service] = world.services;
  const home = saved.find(({ isDefault }) => isDefault);
  const { items } = await world.workers.listNearby({ addressId: home?.id, page: 1, sort: 'RECOMMENDED' });
  const worker = items.find(({ services }) => services.some(({ id }) => id === service?.id));
  const provider = createBooking({ service: service as BookingRequest['service'], worker, ...changes });
  world.container.listen(provider, () => {});
  const controller: BookingController = world.container.notifier(provider);
  return {
    controller,
    state: () => world.container.read(provider),
    problem: () => {
      const state = world.container.read(provider);
      return validationMessage(state.draft, state, ServerClock.instance.now());
    },
  };
}

test('finds the address and the first time by itself, and tells the home of the address', async () => {
  const { state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { draft, service, fare, payableCents } = state();
  expect(draft.address).toMatchObject({ isDefault: true, locationReady: true });
  expect(payableCents).toBe(service.priceCents + (fare?.value?.totalFareCents ?? 0));
  expect(world.container.read(homeQueryLocationProvider).value?.address?.id).toBe(draft.address?.id);
});

test('a price that has changed since the service was listed shows before anybody pays', async () => {
  const [service] = world.services;
  const { state, problem } = await open({
    service: { ...service, priceCents: 100 } as BookingRequest['service'],
  });
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  expect(state().payableCents).toBe((service?.priceCents ?? 0) + (state().fare?.value?.totalFareCents ?? 0));
});

test('another address comes with another time, and the old one doesn’t come back', async () => {
  const { controller, state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const first = state().draft.address?.id;
  const chosen = dateText(new Date(Date.now() + 3 * 24 * 3_600_000));
  controller.chooseTime({ date: chosen, startTime: '15:00' });
  const other = saved.find(({ id, locationReady }) => locationReady && id !== first) as CustomerAddressModel;
  const seen = new Set<string | undefined>();
  expect(await controller.moveTo(other)).toBe(true);
  for (let moment = 0; moment < 20; moment += 1) {
    seen.add(state().draft.address?.id);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  expect([...seen]).toEqual([other.id]);
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  expect(state().draft.date).not.toBe(chosen);
});

test('a technician doesn’t come to another city: the booking stays as it was', async () => {
  const { controller, state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { draft } = state();
  const farAway = saved.find(({ cityName }) => cityName !== draft.address?.cityName) as CustomerAddressModel;
  expect(await controller.moveTo(farAway)).toBe(false);
  expect(state().draft).toEqual(draft);
});

test('an address that is moved to another place costs what the way there costs', async () => {
  const { state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { address, worker } = state().draft;
  const other = saved.find(({ id, cityName }) => id !== address?.id && cityName === address?.cityName);
  const { latitude, longitude } = other as CustomerAddressModel;
  const { id, ...body } = { ...(address as CustomerAddressModel), latitude, longitude };
  await world.addresses.update(id, body as CustomerAddressBody);
  await world.container.refresh(customerAddressesProvider);
  await vi.waitFor(() => expect(state().draft.address?.latitude).toBe(latitude));
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { date, startTime, travelMode } = state().draft;
  const visit = { workerNo: worker?.workerNo ?? '', addressId: id, date, startTime, travelMode };
  const { totalFareCents } = await world.workers.estimateFare(visit);
  expect(totalFareCents).toBeGreaterThan(0);
  expect(state().fare?.value?.totalFareCents).toBe(totalFareCents);
});

test('a coupon that doesn’t fit any more is given up, with a word on it', async () => {
  const { controller, state } = await open({ couponId: 'coupon-85' });
  await vi.waitFor(() => expect(state().coupon?.id).toBe('coupon-85'));
  expect(state().payableCents).toBeLessThan(state().service.priceCents);
  // This one needs two units.
  const offered = () => state().usableCoupons.some(({ id }) => id === 'coupon-long');
  expect(offered()).toBe(false);
  controller.changeQuantity(2);
  await vi.waitFor(() => expect(offered()).toBe(true));
  world.demo.use(coupons).actions.withdraw('coupon-85');
  world.container.invalidate(availableCustomerCouponsProvider);
  await vi.waitFor(() => expect(state().notice?.message).toBe('所选优惠券当前不可用，请重新选择'));
  expect(state().draft.couponId).toBeUndefined();
});

test('a technician who went home can’t be booked', async () => {
  const { state, controller, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  world.demo.use(workerServiceAreas).actions.rest(state().draft.worker?.workerNo ?? '');
  controller.changeQuantity(2);
  await vi.waitFor(() => expect(problem()).toBe('该服务技师当前时段不可预约，请重新选择'));
  controller.changeQuantity(99);
  expect(state().draft.quantity).toBe(10);
});

test('a chosen time stays when it comes too close, and the customer reads so until they take another', async () => {
  const { controller, state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { date, startTime } = state().draft;
  const later = new Date(`${date}T${startTime}`).getTime() - 60_000;
  world.demo.control.passTime(later - Date.now());
  ServerClock.instance.synchronize(new Date(later), 0);
  const tooClose = '预约时间至少需要提前 60 分钟，请重新选择';
  expect(problem()).toBe(tooClose);
  controller.changeQuantity(2);
  expect(state().notice?.message).toBe(tooClose);
  await vi.waitFor(() => expect(state().workers?.loading).toBe(false));
  expect(state().draft).toMatchObject({ date, startTime });
  ServerClock.instance.synchronize(new Date(), 0);
});

test.each([
  ['no address', () => undefined, '请先选择服务地址'],
  [
    'an address that the map doesn’t know',
    () => saved.find(({ locationReady }) => !locationReady),
    '该地址尚未获取准确位置，请先编辑地址并定位',
  ],
])('with %s, whoever chooses a time reads at once what is missing', async (_, address, message) => {
  const { controller, state } = await open({ address: address(), isAddressFixed: true });
  controller.chooseTime({ date: dateText(new Date()), startTime: '23:30' });
  expect(state().notice?.message).toBe(message);
});

test('a time that was chosen before the addresses were there stays', async () => {
  world.demo.control.disturb('GET /customer/addresses', { delayMs: 200 });
  const { controller, state } = await open();
  const chosen = { date: dateText(new Date(Date.now() + 2 * 24 * 3_600_000)), startTime: '15:00' };
  controller.chooseTime(chosen);
  expect(state().draft.address).toBeUndefined();
  await vi.waitFor(() => expect(state().workers?.hasValue).toBe(true));
  expect(state().draft).toMatchObject(chosen);
});

test('the way counts nothing until it is known for this visit, and stays while it is asked for again', async () => {
  const { controller, state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { service, draft } = state();
  controller.chooseTime({ ...draft, date: dateText(new Date(Date.now() + 2 * 24 * 3_600_000)) });
  expect(state().payableCents).toBe(service.priceCents);
  await vi.waitFor(() => expect(state().payableCents).toBeGreaterThan(service.priceCents));
  const { payableCents } = state();
  const renewed = controller.refreshFare();
  expect(state()).toMatchObject({ payableCents, fare: { loading: true } });
  await renewed;
});

test('the first time is asked for anew: somebody may have taken the one that the technician’s page shows', async () => {
  const { state, problem } = await open();
  await vi.waitFor(() => expect(problem()).toBeUndefined());
  const { worker, address, serviceItemId, quantity } = state().draft;
  const visit = { workerNo: worker?.workerNo ?? '', addressId: address?.id ?? '', serviceItemId, quantity };
  const shown = customerWorkerFirstAvailableProvider(visit);
  world.container.listen(shown, () => {});
  await world.container.outcome(shown);
  const questions = () => world.demo.control.requests('GET /customer/workers/first-available-slot').length;
  const before = questions();
  const next = await open();
  await vi.waitFor(() => expect(next.problem()).toBeUndefined());
  expect(questions()).toBe(before + 1);
});

test('a fare that failed is asked for again by itself', async () => {
  world.demo.control.disturb('GET /customer/workers/fare-estimate', { lose: 'request' });
  const { problem } = await open();
  await vi.waitFor(() => expect(problem()).toBe('出行费计算失败，请点击预计出行费重试'));
  await vi.waitFor(() => expect(problem()).toBeUndefined());
});

test.each([
  ['the network is back', () => world.networkIsBack()],
  [
    'the customer chooses the address again',
    ({ controller, state }: Awaited<ReturnType<typeof open>>) =>
      controller.moveTo(state().draft.address as CustomerAddressModel),
  ],
])('a technician who couldn’t be asked about is asked about when %s', async (_, askAgain) => {
  const [known] = (await world.workers.listNearby({ page: 1, sort: 'RECOMMENDED' })).items;
  world.demo.control.disturb(`GET /customer/workers/${known?.workerNo}`, { lose: 'request' });
  const booking = await open({ worker: known });
  const { state, problem } = booking;
  await vi.waitFor(() => expect(state().notice).toBeDefined());
  expect(problem()).toBe('请选择服务时间');
  await askAgain(booking);
  await vi.waitFor(() => expect(problem()).toBeUndefined());
});
