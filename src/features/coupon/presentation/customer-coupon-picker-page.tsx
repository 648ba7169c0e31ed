import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import type { CustomerCouponSelection } from '../routes.ts';
import { CorvaneCouponCheck } from './corvane-coupon-check.tsx';
import styles from './coupon-pages.module.css';
import { CouponSummary } from './coupon-summary.tsx';

interface CustomerCouponPickerPageProps {
  coupons: readonly CustomerCouponModel[];
  selectedId?: string | undefined;
}

/** The coupons that fit a booking. A tap on the chosen one gives it up. */
export function CustomerCouponPickerPage({ coupons, selectedId }: CustomerCouponPickerPageProps) {
  const route = useRoute<CustomerCouponSelection>();
  const now = ServerClock.instance.now();
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="选择优惠券" />}
      backgroundColor="surface"
      className={styles.page}
    >
      {coupons.length === 0 && <CorvaneEmpty fullPage type="records" title="暂无可用优惠券" />}
      <div className={styles.choices}>
        {coupons.map((coupon) => {
          const selected = coupon.id === selectedId;
          return (
            <CorvaneCouponCard
              key={coupon.id}
              active
              selected={selected}
              onTap={() => route.close(selected ? {} : { couponId: coupon.id })}
              testId={`selectCoupon:${coupon.id}`}
            >
              <CouponSummary
                coupon={coupon}
                now={now}
                active
                bookingMode
                trailing={<CorvaneCouponCheck selected={selected} />}
              />
            </CorvaneCouponCard>
          );
        })}
      </div>
    </CorvanePage>
  );
}
