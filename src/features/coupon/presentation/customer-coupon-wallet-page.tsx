import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerCouponModel } from '#api/customer-coupons-models.ts';
import { openWorkerDetail, openWorkers } from '#features/workers/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { myCustomerCouponsProvider } from '../application/customer-coupons.ts';
import { groupWalletCoupons, type WalletCouponStatus, walletStatusAt } from '../domain/coupon-status.ts';
import styles from './coupon-pages.module.css';
import { CouponSummary } from './coupon-summary.tsx';

const tabNames = ['未使用', '已使用', '已失效'];

/** All coupons of a customer, by what they are still good for. */
export function CustomerCouponWalletPage() {
  const providers = useProviders();
  const coupons = useValue(myCustomerCouponsProvider);
  const tabs = useTabController();
  const now = ServerClock.instance.now();
  const groups = groupWalletCoupons(coupons.value ?? [], now);
  const labels = tabNames.map((name, tab) => [name, groups[tab]?.length || ''].join(' ').trim());
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title="我的优惠券"
          bottom={<CorvaneTabBar tabs={tabs} labels={labels} size="small" />}
        />
      }
      backgroundColor="surface"
      className={styles.page}
    >
      <Loaded from={myCustomerCouponsProvider} failure="优惠券加载失败">
        {() => (
          <CorvaneTabPages
            tabs={tabs}
            className={styles.tabs}
            pages={groups.map((group, tab) => (
              <CorvaneListView
                key={tabNames[tab]}
                items={group}
                padding="16px 16px calc(16px + var(--safe-bottom))"
                gap={12}
                rowHeight={104}
                itemKey={couponId}
                itemBuilder={walletCard}
                onRefresh={() => providers.refresh(myCustomerCouponsProvider)}
                empty={<CorvaneEmpty fullPage type="records" title={`暂无${tabNames[tab]}的优惠券`} />}
              />
            ))}
          />
        )}
      </Loaded>
    </CorvanePage>
  );
}

const couponId = ({ id }: CustomerCouponModel) => id;
const walletCard = (coupon: CustomerCouponModel) => <WalletCouponCard coupon={coupon} />;

/** Why a coupon can't be used from here. */
const statusLabels: Readonly<Record<WalletCouponStatus, string>> = {
  available: '预约时使用',
  scheduled: '未生效',
  unavailable: '暂不可用',
  locked: '订单使用中',
  used: '已使用',
  cancelled: '已作废',
  expired: '已过期',
};

function WalletCouponCard({ coupon }: { coupon: CustomerCouponModel }) {
  const providers = useProviders();
  const route = useRoute();
  const now = ServerClock.instance.now();
  const status = walletStatusAt(coupon, now);
  const active = status === 'available';
  const workerNo = coupon.lockedWorkerNo?.trim();
  const isUsable = active && (!coupon.lockedWorkerAccountId || Boolean(workerNo));

  const use = async () => {
    if (walletStatusAt(coupon, ServerClock.instance.now()) !== 'available') {
      CorvaneToast.show('这张优惠券已过期');
    } else if (coupon.lockedWorkerAccountId && workerNo) {
      await openWorkerDetail(route, workerNo, { couponId: coupon.id });
    } else {
      await openWorkers(route, { couponId: coupon.id });
    }
    providers.invalidate(myCustomerCouponsProvider);
  };
  const onUse = isUsable ? () => void use() : undefined;

  return (
    <CorvaneCouponCard active={active} onTap={onUse} testId={`workerCouponCard:${coupon.id}`}>
      <CouponSummary
        coupon={coupon}
        now={now}
        active={active}
        trailing={
          onUse ? (
            <CorvaneButton size="small" label="去使用" onPressed={onUse} />
          ) : (
            <CorvaneStatusText tone="neutral" text={statusLabels[status]} className={styles.status} />
          )
        }
      />
    </CorvaneCouponCard>
  );
}
