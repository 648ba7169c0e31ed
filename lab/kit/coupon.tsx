/*
 * Shows coupon tickets, cards and summaries in their active, inactive and selectable states. Two
 * sample coupons are judged against a pinned day passed in as the current time, so the summaries
 * get the same input whenever the page is opened. Presses on the wallet and booking samples write
 * to one shared outcome, which is displayed under the first sample. The last sample keeps a real
 * choice between two amounts.
 */
import { useState } from 'react';
import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { CorvaneCouponCheck } from '#features/coupon/presentation/corvane-coupon-check.tsx';
import { CouponSummary } from '#features/coupon/views.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CorvaneCouponTicket } from '#shared/ui/coupon/corvane-coupon-ticket.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './kit-page.module.css';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

/**
 * The fixed box gives the ticket a definite size, and flex none stops a row from squeezing it
 * below 88 pixels when the text beside it is long. One flag drives both the ticket and the price
 * colour, so the two cannot disagree.
 */
function Ticket({ active, amountCents }: { active: boolean; amountCents: number }) {
  return (
    <div style={{ flex: 'none', width: 88, height: 74 }}>
      <CorvaneCouponTicket active={active}>
        <CorvanePriceText
          amountCents={amountCents}
          trimTrailingZeros
          color={active ? 'onSurface' : 'textSecondary'}
        />
      </CorvaneCouponTicket>
    </div>
  );
}

/**
 * Months count from zero, so this is 7 March 2025 at local midnight. It is both the start of
 * validity and the current time given to the summaries, which puts the coupons on their first
 * valid day.
 */
const today = new Date(2025, 2, 7);

/**
 * Amounts are in cents: 1280.50 off from 2680.00. The estimate, 1200.50, differs from the face
 * value on purpose of display: whichever of the two a summary prints can be recognised. The end
 * date is 1 May 2025.
 */
const amountCoupon: CustomerCouponModel = {
  id: 'amount',
  name: '满减券',
  discountType: 'FIXED_AMOUNT',
  fixedAmountCents: 128_050,
  minimumServiceAmountCents: 268_000,
  estimatedDiscountCents: 120_050,
  validFrom: today,
  validUntil: new Date(2025, 4, 1),
  status: 'AVAILABLE',
  source: 'ADMIN_GRANT',
};

/**
 * The spread comes first so that the keys after it win. Dates, status, source and even the fixed
 * amount are inherited, which leaves the discount type to tell the kinds apart. 8500 basis points
 * are 85 percent, and the estimate of 29.85 stays under the cap of 50.00.
 */
const rateCoupon: CustomerCouponModel = {
  ...amountCoupon,
  id: 'rate',
  name: '春日舒缓（技师专用）',
  description: '肩颈与全身项目都能用，节假日不加价。',
  discountType: 'PERCENTAGE',
  discountRateBasisPoints: 8500,
  maxDiscountCents: 5000,
  minimumServiceAmountCents: 0,
  estimatedDiscountCents: 2985,
  lockedWorkerAccountId: 'w1',
  lockedWorkerName: '林知夏',
};

function CouponPieces() {
  // Holds the chosen amount in yuan, not an index. A single number means that picking 50 also
  // deselects 20.
  const [chosen, setChosen] = useState(20);
  const [outcome, show] = useOutcome();
  // The card and the button inside it report different words, so the outcome tells which of them
  // handled a press. In the booking sample the check mark is fixed by comparing object identity
  // with the rate coupon, and a tap just reports the name. In the last sample the numbers are yuan
  // and have to be multiplied for the ticket: 20 becomes 2000 cents.
  return (
    <>
      <Sample name="CorvaneCouponCard in the wallet: the card and its button can be pressed" bare>
        <CorvaneCouponCard active onTap={() => show('card')}>
          <div className={styles.states}>
            <Ticket active amountCents={2000} />
            <CorvaneText variant="body">满¥99可用</CorvaneText>
            <CorvaneButton size="small" label="去使用" onPressed={() => show('button')} />
          </div>
        </CorvaneCouponCard>
        {outcome}
      </Sample>
      <Sample name="expired" bare>
        <CorvaneCouponCard>
          <div className={styles.states}>
            <Ticket active={false} amountCents={500} />
            <CorvaneText variant="secondary">已过期</CorvaneText>
          </div>
        </CorvaneCouponCard>
      </Sample>
      <Sample name="CouponSummary in the wallet" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          <CorvaneCouponCard active>
            <CouponSummary
              coupon={rateCoupon}
              now={today}
              active
              trailing={<CorvaneButton size="small" label="去使用" onPressed={() => show('button')} />}
            />
          </CorvaneCouponCard>
          <CorvaneCouponCard>
            <CouponSummary
              coupon={amountCoupon}
              now={today}
              active={false}
              trailing={<CorvaneText variant="caption">已使用</CorvaneText>}
            />
          </CorvaneCouponCard>
        </div>
      </Sample>
      <Sample name="and in a booking, for which it was looked up" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          {[rateCoupon, amountCoupon].map((coupon) => (
            <CorvaneCouponCard key={coupon.id} active onTap={() => show(coupon.name)}>
              <CouponSummary
                coupon={coupon}
                now={today}
                active
                bookingMode
                trailing={<CorvaneCouponCheck selected={coupon === rateCoupon} />}
              />
            </CorvaneCouponCard>
          ))}
        </div>
      </Sample>
      <Sample name="one of several, with CorvaneCouponCheck" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          {[20, 50].map((yuan) => (
            <CorvaneCouponCard key={yuan} active selected={yuan === chosen} onTap={() => setChosen(yuan)}>
              <div className={styles.states}>
                <Ticket active amountCents={yuan * 100} />
                <CorvaneText variant="body">本次可省¥{yuan}</CorvaneText>
                <CorvaneCouponCheck selected={yuan === chosen} />
              </div>
            </CorvaneCouponCard>
          ))}
        </div>
      </Sample>
    </>
  );
}

export const couponSection: KitSection = { id: 'coupon', title: '优惠券', Pieces: CouponPieces };
