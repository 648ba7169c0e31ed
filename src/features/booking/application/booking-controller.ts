import type { BookingSettingsModel } from '#api/booking-settings-models.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { customerAddressesProvider } from '#features/address/providers.ts';
import {
  availableCustomerCouponsProvider,
  couponDeadlineReachedProvider,
} from '#features/coupon/providers.ts';
import {
  homeQueryLocationProvider,
  resolveHomeServiceAddress,
} from '#features/service-location/providers.ts';
import {
  bookableWorkerProvider,
  bookingFareEstimateProvider,
  bookingWorkersProvider,
  customerWorkerFirstAvailableProvider,
  isWorkerNotAvailable,
} from '#features/workers/providers.ts';
import { type AsyncValue, Notifier, notifier } from '#runtime/providers/index.ts';
import { dateText } from '#shared/format/dates.ts';
import { type BookingTime, isBookingTimeAllowed } from '../domain/booking-time-rules.ts';
import {
  type BookingChecks,
  type CustomerBookingDraft,
  fareQuery,
  isBeingLoaded,
  tooCloseText,
  usableTravelModes,
} from '../domain/customer-booking-draft.ts';
import { bookingSettingsProvider } from './booking-settings.ts';
import { customerPaymentOptionsProvider } from './checkout.ts';

/** What a booking begins with. */
export interface BookingRequest {
  readonly service: ServiceItemModel;
  /** Without one, the page finds who can come. */
  readonly worker?: CustomerWorkerModel | undefined;
  readonly address?: CustomerAddressModel | undefined;
  readonly couponId?: string | undefined;
  /** Keeps the address: the page neither follows the home's place nor changes it. */
  readonly isAddressFixed?: boolean;
}

/** Everything that the booking page shows, settled: its parts fit each other. */
export interface BookingState extends BookingChecks {
  readonly draft: CustomerBookingDraft;
  readonly service: ServiceItemModel;
  /** What the technician offers. */
  readonly services: readonly ServiceItemModel[];
  /** The load of the coupons, and those of them that can be used for this booking. */
  readonly coupons: AsyncValue<readonly CustomerCouponModel[]>;
  readonly usableCoupons: readonly CustomerCouponModel[];
  readonly coupon: CustomerCouponModel | undefined;
  readonly payableCents: number;
  /** The technician doesn't come to the address. */
  readonly isOutOfReach: boolean;
  /** A message for the customer, shown once. */
  readonly notice: BookingNotice | undefined;
}

interface BookingNotice {
  readonly message: string;
}

type Choices = Omit<CustomerBookingDraft, 'serviceItemId'> & { readonly service: ServiceItemModel };

export const mostUnits = 10;

const leadMinutesIn = ({ value }: AsyncValue<BookingSettingsModel>) => value?.minimumBookingLeadMinutes ?? 0;

/** Why something that a booking needs couldn't be found out. */
export const lookUpFailureText = (error: unknown) =>
  errorText(error, '查询失败，请稍后重试', requestFailures);

/**
 * What a customer chooses on one booking page. Whenever something changes, here or at the backend, `build()` settles
 * the choices against all that is known, and gives one new state.
 */
export class BookingController extends Notifier<BookingState> {
  readonly #isAddressFixed: boolean;
  readonly #firstWorker: CustomerWorkerModel | undefined;
  #choices: Choices;
  /** The coupon with which the page was opened, until it is known to fit. */
  #initialCouponId: string | undefined;
  /** The technician is being asked about another address. */
  #isMoving = false;
  #notice?: BookingNotice;
  #notedFailure: unknown;

  constructor({ service, worker, address, couponId, isAddressFixed = false }: BookingRequest) {
    super();
    this.#isAddressFixed = isAddressFixed;
    this.#firstWorker = worker;
    this.#initialCouponId = couponId;
    this.#choices = {
      service,
      worker,
      address,
      couponId,
      date: dateText(new Date()),
      startTime: '',
      travelMode: 'TAXI',
      quantity: 1,
      customerRemark: '',
    };
  }

  build(): BookingState {
    const { ref } = this;
    const isFindingAddress = this.#settleAddress();
    const bookable = this.#settleWorker();
    this.#settleTravelMode();
    const coupons = this.#settleCoupon();

    const { service, ...booking } = this.#choices;
    const { worker, address, date, startTime, quantity, couponId } = booking;
    const coupon = coupons.usable.find(({ id }) => id === couponId);
    const draft = { ...booking, serviceItemId: service.id };
    const visit = fareQuery(draft);
    const fare = visit && ref.watch(bookingFareEstimateProvider({ ...visit, pageSession: this }));
    const workers =
      worker && address?.locationReady && startTime
        ? ref.watch(
            bookingWorkersProvider({
              serviceItemId: service.id,
              addressId: address.id,
              date,
              startTime,
              quantity,
              workerNo: worker.workerNo,
            }),
          )
        : undefined;
    // Failed tries are repeated for a while only, and some not at all.
    if ([bookable, workers, fare].some((load) => load?.hasError && !isWorkerNotAvailable(load.error))) {
      ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => this.#lookUpAgain()));
    }
    // The sheet that asks how to pay has them at once.
    if (worker) ref.watch(this.paymentOptionsOf(worker));

    return {
      draft,
      service,
      services: this.#offeredServices(),
      isAddressBusy: isFindingAddress || this.#isMoving || (bookable?.loading ?? false),
      isOutOfReach: isWorkerNotAvailable(bookable?.error),
      leadMinutes: leadMinutesIn(ref.watch(bookingSettingsProvider)),
      workers,
      fare,
      coupons: coupons.load,
      usableCoupons: coupons.usable,
      coupon,
      payableCents:
        service.priceCents * quantity +
        (fare?.value?.totalFareCents ?? 0) -
        (coupon?.estimatedDiscountCents ?? 0),
      notice: this.#notice,
    };
  }

  choose(changes: Partial<Choices>) {
    this.#choices = { ...this.#choices, ...changes };
    this.ref.invalidateSelf();
  }

  chooseTime(time: BookingTime) {
    this.#chooseVisit(time);
  }

  chooseService(service: ServiceItemModel) {
    if (service.id === this.#choices.service.id) return;
    this.#chooseVisit({ service, quantity: 1, couponId: undefined });
  }

  changeQuantity(quantity: number) {
    this.#chooseVisit({ quantity: Math.min(Math.max(quantity, 1), mostUnits) });
  }

  /** Another technician keeps the service, if they offer it. */
  chooseWorker(worker: CustomerWorkerModel) {
    const { service, quantity } = this.#choices;
    if (worker.workerNo === this.#choices.worker?.workerNo) return;
    const offered = worker.services.find(({ id }) => id === service.id) ?? worker.services[0];
    if (!offered) return this.#note('该服务技师暂无已开通的服务项目');
    const isSameService = offered.id === service.id;
    this.#chooseVisit({
      worker,
      service: offered,
      quantity: isSameService ? quantity : 1,
      couponId: undefined,
    });
  }

  dropWorker() {
    this.choose({ worker: undefined, startTime: '' });
  }

  /** Takes the visit to another address. False: the technician doesn't come there, and nothing has changed. */
  async moveTo(address: CustomerAddressModel): Promise<boolean> {
    const { worker, address: before } = this.#choices;
    const bookable = worker && bookableWorkerProvider({ workerNo: worker.workerNo, addressId: address.id });
    const isSettled = address.id === before?.id && bookable && !this.ref.read(bookable).hasError;
    if (bookable && !isSettled) {
      this.#isMoving = true;
      this.ref.invalidateSelf();
      try {
        await this.ref.refresh(bookable);
      } catch (error) {
        if (isWorkerNotAvailable(error)) return false;
        throw error;
      } finally {
        this.#isMoving = false;
        this.ref.invalidateSelf();
      }
    }
    this.placeAt(address);
    return true;
  }

  /** Both change in the same moment: the home's old address would come back otherwise. */
  placeAt(address: CustomerAddressModel) {
    this.#take(address);
    this.#showAtHome(address);
    this.ref.invalidateSelf();
  }

  /** Asks for another quote of what the way costs. */
  async refreshFare(): Promise<void> {
    const visit = fareQuery(this.state.draft);
    if (visit) await this.ref.refresh(bookingFareEstimateProvider({ ...visit, pageSession: this }));
  }

  paymentOptionsOf({ workerNo }: CustomerWorkerModel) {
    return customerPaymentOptionsProvider({ pageSession: this, workerNo });
  }

  /** Says at once what keeps the technician from being asked for that time. It stays until the customer takes another. */
  #chooseVisit(changes: Partial<Choices>) {
    this.choose(changes);
    const { worker, address, date, startTime } = this.#choices;
    if (!worker || !startTime) return;
    const leadMinutes = leadMinutesIn(this.ref.read(bookingSettingsProvider));
    if (!address) this.#note('请先选择服务地址');
    else if (!address.locationReady) this.#note('该地址尚未获取准确位置，请先编辑地址并定位');
    else if (!isBookingTimeAllowed(date, leadMinutes, startTime, ServerClock.instance.now())) {
      this.#note(tooCloseText(leadMinutes));
    }
  }

  /** Follows the home's address and the changes of the saved ones. Answers whether there may be one soon. */
  #settleAddress(): boolean {
    const { ref } = this;
    const load = ref.watch(customerAddressesProvider);
    const addresses = load.value;
    const home = this.#isAddressFixed ? undefined : ref.watch(homeQueryLocationProvider);
    const { address } = this.#choices;
    if (!addresses) return !address && isBeingLoaded(load);

    const savedAs = (id: string | undefined) => addresses.find((saved) => saved.id === id);
    const chosenAtHome = savedAs(home?.value?.address?.id);
    const saved = chosenAtHome ?? savedAs(address?.id);
    if (saved) this.#take(saved);
    else if (address) this.#set({ address: undefined, worker: undefined, startTime: '' });
    if (!home || chosenAtHome) return false;
    if (!home.hasValue && !home.hasError) return !saved;

    const found = saved ?? resolveHomeServiceAddress(addresses);
    if (!found) return false;
    this.#take(found);
    // Not while a state is being made, which may be in the middle of a render.
    if (found.locationReady) queueMicrotask(() => ref.alive && this.#showAtHome(found));
    return false;
  }

  /** Asks whether the technician comes to the address, and when they can come first. */
  #settleWorker() {
    const { ref } = this;
    const { worker, address, startTime, service, quantity } = this.#choices;
    if (!worker || !address?.locationReady) return undefined;
    const visit = { workerNo: worker.workerNo, addressId: address.id };
    const bookable = ref.watch(bookableWorkerProvider(visit));
    if (bookable.hasError) this.#noteFailure(bookable.error);
    if (!bookable.value) return bookable;
    // Prices may have changed since the service was listed.
    const offered = bookable.value.services.find(({ id }) => id === service.id);
    this.#set({ worker: bookable.value, service: offered ?? service });
    if (startTime) return bookable;
    const wish = { ...visit, serviceItemId: service.id, quantity, pageSession: this };
    const first = ref.watch(customerWorkerFirstAvailableProvider(wish)).value;
    if (!first) return bookable;
    this.#set({ date: dateText(first.date), startTime: first.startTime });
    return bookable;
  }

  #settleTravelMode() {
    const modes = usableTravelModes(this.#choices);
    if (!modes.includes(this.#choices.travelMode)) this.#set({ travelMode: modes[0] ?? '' });
  }

  /** Gives up a coupon that doesn't fit any more. */
  #settleCoupon() {
    const { ref } = this;
    const { service, quantity, worker, couponId } = this.#choices;
    const load = ref.watch(
      availableCustomerCouponsProvider({
        serviceItemId: service.id,
        serviceAmountCents: service.priceCents * quantity,
        workerAccountId: worker?.accountId,
      }),
    );
    const usable = (load.value ?? []).filter(
      ({ validUntil }) => !ref.watch(couponDeadlineReachedProvider(validUntil)),
    );
    const isKnown = load.hasValue && !load.loading && !load.hasError;
    if (couponId && isKnown) {
      if (!usable.some(({ id }) => id === couponId)) {
        const wasInitial = couponId === this.#initialCouponId;
        this.#notice = {
          message: wasInitial
            ? '该优惠券当前不适用于所选服务，已取消默认选择'
            : '所选优惠券当前不可用，请重新选择',
        };
        this.#set({ couponId: undefined });
      }
      this.#initialCouponId = undefined;
    }
    return { load, usable };
  }

  /** What the customer can switch to. Without a technician it is also the service that the page was opened with. */
  #offeredServices(): readonly ServiceItemModel[] {
    const { worker, service } = this.#choices;
    if (worker) return worker.services;
    const offered = this.#firstWorker?.services ?? [];
    return offered.some(({ id }) => id === service.id) ? offered : [service, ...offered];
  }

  #take(address: CustomerAddressModel) {
    const { address: before } = this.#choices;
    this.#set({ address });
    // A time that was chosen before there was any address stays.
    if (!before) return;
    if (address.id !== before.id) return this.#set({ startTime: '' });
    const hasMoved = address.latitude !== before.latitude || address.longitude !== before.longitude;
    // What was found out about it is asked by its id, which stays when the customer corrects its place.
    if (hasMoved) queueMicrotask(() => this.#lookUpAgain());
  }

  /** Whether the technician comes to the address, when, and for how much. */
  #lookUpAgain() {
    const { ref } = this;
    if (!ref.alive) return;
    ref.invalidate(bookableWorkerProvider);
    ref.invalidate(customerWorkerFirstAvailableProvider);
    ref.invalidate(bookingWorkersProvider);
    ref.invalidate(bookingFareEstimateProvider);
  }

  #showAtHome(address: CustomerAddressModel) {
    if (this.#isAddressFixed) return;
    // The choice holds though it may not be stored.
    this.ref
      .notifier(homeQueryLocationProvider)
      .selectAddress(address)
      .catch(() => undefined);
  }

  #set(changes: Partial<Choices>) {
    this.#choices = { ...this.#choices, ...changes };
  }

  #note(message: string) {
    this.#notice = { message };
    this.ref.invalidateSelf();
  }

  #noteFailure(error: unknown) {
    if (error === this.#notedFailure || isWorkerNotAvailable(error)) return;
    this.#notedFailure = error;
    this.#notice = { message: lookUpFailureText(error) };
  }
}

export const createBooking = (request: BookingRequest) =>
  notifier('booking', () => new BookingController(request));
