/*
 * Serves the coupon routes for customers and technicians, and hands other areas the functions to
 * offer, claim, look up and redeem coupons. Two arrays made in `open` hold the state: coupons that
 * belong to an account, and grants, which are offers that become a coupon once claimed. Statuses
 * are worked out on demand from flags, the clock and the orders list, so an order carrying a
 * coupon's id is what locks it or uses it up. The claim function and the cancel route tell the
 * registered listeners about the change. Amounts are whole cents.
 */
import { randomUUID } from 'node:crypto';
import type {
  ClaimedCouponModel,
  CustomerCouponModel,
  IssuableCouponTemplateModel,
  SentCouponGrantModel,
} from '#api/customer-coupons-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

type CouponWire = WireOf<typeof CustomerCouponModel>;

/** What a coupon takes off. `leaves` is the part of the price that stays to pay. */
interface Discount {
  readonly name: string;
  readonly description?: string;
  /**
   * Wins over `leaves` when both are set, because `discountOf` only falls back to the percentage
   * if this is undefined.
   */
  readonly takesOffCents?: number;
  /**
   * A fraction of the price: 0.85 means the customer pays 85% and saves 15%. It must be above
   * zero, since `describeDiscount` tests it for truthiness to tell a percentage from a fixed
   * amount.
   */
  readonly leaves?: number;
  readonly atMostCents?: number;
  /**
   * Compared with the service price before any discount; a price equal to the minimum qualifies.
   */
  readonly minimumCents: number;
}

interface Coupon extends Discount {
  readonly id: string;
  readonly accountId: string;
  readonly validFrom: Date;
  readonly validUntil: Date;
  /** Who gave it away, and for whose visits it counts. */
  readonly technician?: Technician;
  readonly source: 'ADMIN_GRANT' | 'WORKER_ISSUE';
  /**
   * Withdrawal turns the status into CANCELLED. Suspension leaves the status alone, shows as a
   * PAUSED template and still makes the coupon unusable.
   */
  readonly isWithdrawn?: boolean;
  readonly isSuspended?: boolean;
}

/**
 * An offer from a technician to one customer. `coupon` stays undefined until the claim fills it,
 * and together with `isCancelled` and `claimUntil` it decides the grant's status.
 */
interface Grant {
  readonly id: string;
  readonly template: Discount & { readonly id: string };
  readonly technician: Technician;
  readonly customer: { readonly id: string; readonly name: string };
  readonly createdAt: Date;
  readonly claimUntil: Date;
  coupon?: Coupon;
  isCancelled?: boolean;
}

const day = 86_400_000;
/**
 * The first person is the customer who owns the seeded coupons. The third is matched by phone to a
 * technician further down, so the order of `people` matters here.
 */
const [customer, , known] = people;

/** How many of a kind a customer may claim. */
const perCustomer = 2;

const gifts: readonly (Discount & { readonly id: string })[] = [
  { id: 'gift-20', name: '老客专享', takesOffCents: 2000, minimumCents: 15_000 },
  { id: 'gift-90', name: '技师九折', leaves: 0.9, atMostCents: 5000, minimumCents: 0 },
  { id: 'gift-50', name: '周末加时礼', takesOffCents: 5000, minimumCents: 30_000 },
];

/** The customers' coupons, and those that technicians give away. */
export const coupons = {
  name: 'coupons',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { all: allOrders } = use(orders);
    // Takes negative and fractional days too: 0.25 is six hours from now. It reads the timetable's
    // clock at the call, so a result doesn't move afterwards.
    const inDays = (days: number) => new Date(now().getTime() + days * day);
    const all: Coupon[] = seeds(inDays);
    const grants: Grant[] = [];
    const grantListeners: ((grant: Grant) => void)[] = [];
    const announce = (grant: Grant) => {
      for (const listener of grantListeners) listener(grant);
    };

    /** An order that was cancelled has given its coupon back. */
    const statusOf = ({ id, isWithdrawn }: Coupon) => {
      if (isWithdrawn) return 'CANCELLED';
      const order = allOrders.find(({ couponId, status }) => couponId === id && status !== 'CANCELLED');
      if (!order) return 'AVAILABLE';
      return order.status === 'PENDING_PAYMENT' ? 'LOCKED' : 'USED';
    };

    // Never exceeds the price, so the amount to pay can't go negative. With `leaves` 0.85 and a
    // cap of 6000, a price of 20000 gives 3000 off, while 50000 would give 7500 and is cut to
    // 6000. A fixed 5000 on a price of 3000 takes off 3000. A discount with neither kind set takes
    // off 0.
    const discountOf = ({ takesOffCents, leaves = 1, atMostCents = Infinity }: Discount, cents: number) =>
      Math.min(takesOffCents ?? Math.round(cents * (1 - leaves)), atMostCents, cents);

    // The validity period includes its start and excludes its end. A coupon tied to a technician
    // passes when no worker is given, so a customer can see it before choosing one; with a worker
    // given, the account ids must match.
    const isUsable = (coupon: Coupon, serviceCents: number, workerAccountId?: string) =>
      statusOf(coupon) === 'AVAILABLE' &&
      !coupon.isSuspended &&
      coupon.validFrom <= now() &&
      coupon.validUntil > now() &&
      coupon.minimumCents <= serviceCents &&
      (!coupon.technician || !workerAccountId || coupon.technician.accountId === workerAccountId);

    const describe = (coupon: Coupon): CouponWire => ({
      id: coupon.id,
      code: coupon.id.toUpperCase(),
      ...describeDiscount(coupon),
      validFrom: coupon.validFrom.toISOString(),
      validUntil: coupon.validUntil.toISOString(),
      lockedWorkerName: coupon.technician?.name,
      lockedWorkerAccountId: coupon.technician?.accountId,
      lockedWorkerNo: coupon.technician?.workerNo,
      status: statusOf(coupon),
      templateStatus: coupon.isSuspended ? 'PAUSED' : 'ACTIVE',
      source: coupon.source,
    });

    api.get('/customer/coupons/mine', (c) => {
      const { id } = accountOf(c);
      return succeed(c, { items: all.filter(({ accountId }) => accountId === id).map(describe) });
    });
    api.get('/customer/coupons/available', (c) => {
      const { id } = accountOf(c);
      const { serviceAmountCents, workerAccountId } = c.req.query();
      // A missing amount becomes NaN, which fails the minimum comparison even for a minimum of 0,
      // so the answer is then an empty list.
      const cents = Number(serviceAmountCents);
      const usable = all.filter(
        (coupon) => coupon.accountId === id && isUsable(coupon, cents, workerAccountId),
      );
      return succeed(c, {
        items: usable
          .map((coupon) => ({ ...describe(coupon), estimatedDiscountCents: discountOf(coupon, cents) }))
          .sort((one, other) => other.estimatedDiscountCents - one.estimatedDiscountCents),
      });
    });

    // Records an offer without creating a coupon or telling listeners. `createdAt` can be set in
    // the past to seed older offers; the three days to claim run from it, not from the current
    // time.
    const give = (
      technician: Technician,
      account: Grant['customer'],
      templateId: string,
      createdAt = now(),
    ): Grant => {
      const template = gifts.find(({ id }) => id === templateId);
      if (!template) throw new Refusal(404, 'COUPON_TEMPLATE_NOT_FOUND', '优惠券已下架');
      const grant: Grant = {
        id: randomUUID(),
        template,
        technician,
        customer: account,
        createdAt,
        claimUntil: new Date(createdAt.getTime() + 3 * day),
      };
      grants.push(grant);
      return grant;
    };

    // Claiming again returns the same coupon, even after the claim period has ended, and doesn't
    // notify listeners twice. That is why expiry is only checked while there is no coupon.
    const claim = (grant: Grant): Coupon => {
      if (grant.isCancelled) throw new Refusal(409, 'COUPON_GRANT_CANCELLED', '技师已撤回这张优惠券');
      if (!grant.coupon && grant.claimUntil <= now()) {
        throw new Refusal(409, 'COUPON_GRANT_EXPIRED', '优惠券已过领取时间');
      }
      if (!grant.coupon) {
        const { technician, template } = grant;
        // The template is spread first so that the coupon's own `id` replaces the template's. The
        // 30 days start at the claim, not at the offer, and match the `validDaysAfterReceipt`
        // shown to clients; change them together.
        grant.coupon = {
          ...template,
          id: `coupon-${randomUUID().slice(0, 8)}`,
          accountId: grant.customer.id,
          validFrom: now(),
          validUntil: inDays(30),
          technician,
          source: 'WORKER_ISSUE',
        };
        // The coupon joins the list before the announcement, so a listener that looks it up or
        // redeems it at once will find it.
        all.push(grant.coupon);
        announce(grant);
      }
      return grant.coupon;
    };

    // Uses the same boundary as `claim`: at exactly `claimUntil` the offer has expired.
    const grantStatus = (grant: Grant) => {
      if (grant.isCancelled) return 'CANCELLED';
      if (grant.coupon) return 'CLAIMED';
      return grant.claimUntil > now() ? 'PENDING_CLAIM' : 'EXPIRED';
    };
    // The ownership test is part of the search, so someone else's grant gets the same 404 as an
    // unknown id.
    const grantNamed = (id: string, isMine: (grant: Grant) => boolean) => {
      const grant = grants.find((candidate) => candidate.id === id && isMine(candidate));
      if (!grant) throw new Refusal(404, 'COUPON_GRANT_NOT_FOUND', '优惠券不存在');
      return grant;
    };

    api.post('/customer/coupons/grants/:grantId/claim', (c) => {
      const { id } = accountOf(c);
      const grant = grantNamed(c.req.param('grantId'), (candidate) => candidate.customer.id === id);
      return succeed(c, { couponId: claim(grant).id, grantId: grant.id } satisfies WireOf<
        typeof ClaimedCouponModel
      >);
    });
    api.post('/customer/coupons/grants/:grantId/cancel', (c) => {
      const { id } = accountOf(c);
      // Only the technician who made the offer can take it back, whereas the claim route looks for
      // the customer it was made to.
      const grant = grantNamed(c.req.param('grantId'), ({ technician }) => technician.accountId === id);
      if (grantStatus(grant) !== 'PENDING_CLAIM') {
        throw new Refusal(409, 'COUPON_GRANT_NOT_PENDING', '优惠券已被领取或已失效，无法撤回');
      }
      grant.isCancelled = true;
      announce(grant);
      return succeed(c, {});
    });
    api.get('/customer/coupons/grants/sent', (c) => {
      const { id } = accountOf(c);
      return succeed(c, {
        items: grants
          .filter(({ technician }) => technician.accountId === id)
          .map((grant): WireOf<typeof SentCouponGrantModel> => {
            const { discountType, fixedAmountCents, discountRateBasisPoints } = describeDiscount(
              grant.template,
            );
            return {
              id: grant.id,
              templateName: grant.template.name,
              discountType,
              fixedAmountCents,
              discountRateBasisPoints,
              customerName: grant.customer.name,
              status: grantStatus(grant),
              couponStatus: grant.coupon && statusOf(grant.coupon),
              claimExpiresAt: grant.claimUntil.toISOString(),
              createdAt: grant.createdAt.toISOString(),
            };
          }),
      });
    });
    api.get('/customer/coupons/issuable-templates', (c) =>
      succeed(c, {
        items: gifts.map((gift): WireOf<typeof IssuableCouponTemplateModel> => {
          // Compares by identity, which works because `give` stores the entry of `gifts` itself.
          // Copying the template there would make these counts zero.
          const given = grants.filter(({ template }) => template === gift);
          const claimedCount = given.filter(({ coupon }) => coupon).length;
          return {
            id: gift.id,
            ...describeDiscount(gift),
            validityType: 'DAYS_AFTER_RECEIPT',
            validFrom: undefined,
            validDaysAfterReceipt: 30,
            availabilityStatus: claimedCount < perCustomer ? 'AVAILABLE' : 'LIMIT_REACHED',
            claimedCount,
            pendingCount: given.length - claimedCount,
            perCustomerLimit: perCustomer,
          };
        }),
      }),
    );

    // Seeds offers in different states, provided a technician has the third person's phone. With
    // three days to claim, the offer from one day ago is still open, the one from two days ago can
    // be claimed here, and the one from six days ago has expired. No listener can be registered
    // yet, so none hears of this claim.
    const giver = technicians.find(({ phone }) => phone === known.phone);
    if (giver) {
      const to = { id: accountIdOf(customer), name: customer.name };
      give(giver, to, 'gift-20', inDays(-1));
      claim(give(giver, to, 'gift-90', inDays(-2)));
      give(giver, to, 'gift-50', inDays(-6));
      give(giver, to, 'gift-50', inDays(-4)).isCancelled = true;
    }

    return {
      give,
      claim,
      grantNamed,
      /** As the chat shows it to both. */
      describeGrant: (grant: Grant) => ({
        ...describeDiscount(grant.template),
        grantId: grant.id,
        templateId: grant.template.id,
        status: grantStatus(grant),
        workerNo: grant.technician.workerNo,
        claimExpiresAt: grant.claimUntil.toISOString(),
        couponId: grant.coupon?.id,
        ...(grant.coupon
          ? { validUntil: grant.coupon.validUntil.toISOString() }
          : { validDaysAfterReceipt: 30 }),
      }),
      /** Calls the listener with each grant that was claimed or taken back. */
      onGrantChange: (listener: (grant: Grant) => void) => void grantListeners.push(listener),
      /** What the coupon takes off this booking, or why it can't be used. */
      redeemable: (accountId: string, couponId: string, serviceCents: number, technician: Technician) => {
        const coupon = all.find(({ id }) => id === couponId);
        // An unknown id, another account's coupon and an unusable one all end in the same refusal.
        // Passing the check reserves nothing; the coupon counts as taken only once an order
        // carries its id.
        if (coupon?.accountId !== accountId || !isUsable(coupon, serviceCents, technician.accountId)) {
          throw new Refusal(422, 'COUPON_NOT_AVAILABLE', '优惠券已不可用');
        }
        return discountOf(coupon, serviceCents);
      },
      actions: {
        /** The technician offers a coupon; the answer is the id to claim it by. */
        offer: (workerNo: string, accountId: string, templateId = 'gift-20') => {
          const technician = technicians.find((candidate) => candidate.workerNo === workerNo);
          if (!technician) throw new Error(`There is no technician ${workerNo}`);
          return give(technician, { id: accountId, name: customer.name }, templateId).id;
        },
        /** The customer takes what a technician has offered in the chat. */
        claim: (grantId: string) => claim(grantNamed(grantId, () => true)).id,
        /** The platform takes a coupon back, for example while it is chosen for a booking. */
        withdraw: (couponId: string) => {
          const index = all.findIndex(({ id }) => id === couponId);
          const coupon = all[index];
          // Replaces the entry with a flagged copy at the same position, as the fields are
          // readonly. An unknown id gives index -1, where there is no entry, so nothing happens.
          if (coupon) all[index] = { ...coupon, isWithdrawn: true };
        },
      },
    };
  },
} satisfies Area;

/**
 * Turns a discount into the fields clients receive. The rate is the share left to pay, in basis
 * points: `leaves` 0.9 gives 9000, not 1000. For a fixed amount the rate stays undefined.
 */
function describeDiscount({ name, description, takesOffCents, leaves, atMostCents, minimumCents }: Discount) {
  return {
    name,
    description,
    discountType: leaves ? 'PERCENTAGE' : 'FIXED_AMOUNT',
    fixedAmountCents: takesOffCents,
    discountRateBasisPoints: leaves && leaves * 10_000,
    maxDiscountCents: atMostCents,
    minimumServiceAmountCents: minimumCents,
  };
}

/** One of every kind. Orders of the past use the first three. */
function seeds(inDays: (days: number) => Date): Coupon[] {
  // Shared defaults, spread first in each entry so that its own dates and minimum can override
  // them. Nothing here marks a coupon as used or locked; that follows from orders that carry these
  // ids, so renaming an id changes its status.
  const common = {
    accountId: accountIdOf(customer),
    validFrom: inDays(-20),
    validUntil: inDays(25),
    source: 'ADMIN_GRANT' as const,
    minimumCents: 0,
  };
  return [
    { ...common, id: 'coupon-used', name: '首单立减', takesOffCents: 5000 },
    { ...common, id: 'coupon-locked', name: '午间小憩券', takesOffCents: 2000, minimumCents: 15_000 },
    { ...common, id: 'coupon-returned', name: '雨天关怀券', takesOffCents: 1500 },
    { ...common, id: 'coupon-30', name: '满减券', takesOffCents: 3000, minimumCents: 20_000 },
    {
      ...common,
      id: 'coupon-85',
      name: '八五折券',
      description: '全部服务可用，最高抵扣 60 元',
      leaves: 0.85,
      atMostCents: 6000,
    },
    { ...common, id: 'coupon-soon', name: '今晚到期', takesOffCents: 1000, validUntil: inDays(0.25) },
    {
      ...common,
      id: 'coupon-long',
      name: '年卡会员券',
      takesOffCents: 8000,
      minimumCents: 39_800,
      validUntil: inDays(62),
    },
    {
      ...common,
      id: 'coupon-later',
      name: '春节礼券',
      takesOffCents: 6600,
      validFrom: inDays(5),
      validUntil: inDays(40),
    },
    { ...common, id: 'coupon-paused', name: '夜猫子券', leaves: 0.8, isSuspended: true },
    { ...common, id: 'coupon-expired', name: '立冬暖身券', takesOffCents: 2000, validUntil: inDays(-3) },
    { ...common, id: 'coupon-withdrawn', name: '内测体验券', takesOffCents: 9900, isWithdrawn: true },
  ];
}
