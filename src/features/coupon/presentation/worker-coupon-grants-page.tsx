import { ApiException } from '#api/client/errors.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import type { SentCouponGrantModel } from '#api/customer-coupons-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { clockText, fullDayText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CouponRateFace } from '#shared/ui/coupon/coupon-rate-face.tsx';
import { CouponTicketRow } from '#shared/ui/coupon/coupon-ticket-row.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneListView } from '#shared/ui/lists/corvane-list-view.tsx';
import { type WithDayHeading, withDayHeadings } from '#shared/ui/lists/with-day-headings.ts';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { CorvaneTabPages } from '#shared/ui/tabs/corvane-tab-pages.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { sentCouponGrantsProvider, withdrawCouponGrant } from '../application/sent-coupon-grants.ts';
import { grantStatusAt } from '../domain/coupon-status.ts';
import { couponDisplayTitle, legacyCouponFaceText } from '../domain/coupon-texts.ts';
import styles from './coupon-pages.module.css';
import grantStyles from './worker-coupon-grants-page.module.css';

/** Each tab with the statuses that it shows; the first one shows them all. */
const filters = [
  { label: '全部', empty: '暂无发券记录' },
  { label: '待领取', empty: '暂无待领取的发券记录', statuses: ['PENDING_CLAIM'] },
  { label: '已领取', empty: '暂无已领取的发券记录', statuses: ['CLAIMED'] },
  { label: '已失效', empty: '暂无已失效的发券记录', statuses: ['EXPIRED', 'CANCELLED'] },
];
const labels = filters.map(({ label }) => label);

/** The coupons that a technician has sent to customers, and the way to take back what nobody has claimed yet. */
export function WorkerCouponGrantsPage() {
  const providers = useProviders();
  const tabs = useTabController();
  const now = ServerClock.instance.now();
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar title="发券记录" bottom={<CorvaneTabBar tabs={tabs} labels={labels} size="small" />} />
      }
      backgroundColor="surface"
      className={styles.page}
    >
      <Loaded from={sentCouponGrantsProvider} failure="发券记录加载失败">
        {(grants) => (
          <CorvaneTabPages
            tabs={tabs}
            className={styles.tabs}
            pages={filters.map(({ label, empty, statuses }) => (
              <CorvaneListView
                key={label}
                items={withDayHeadings(
                  grants.filter((grant) => statuses?.includes(grantStatusAt(grant, now)) ?? true),
                  ({ createdAt }) => fullDayText(createdAt),
                )}
                padding="16px 16px calc(16px + var(--safe-bottom))"
                gap={12}
                itemKey={grantId}
                itemBuilder={grantRow}
                onRefresh={() => providers.refresh(sentCouponGrantsProvider)}
                empty={<CorvaneEmpty fullPage type="records" title={empty} />}
              />
            ))}
          />
        )}
      </Loaded>
    </CorvanePage>
  );
}

const grantId = ({ id }: SentCouponGrantModel) => id;
const grantRow = (grant: WithDayHeading<SentCouponGrantModel>) => (
  <>
    {grant.dayHeading && (
      <CorvaneText as="h2" className={grantStyles.day}>
        {grant.dayHeading}
      </CorvaneText>
    )}
    <GrantCard grant={grant} />
  </>
);

const statusLabels = lookupTable({
  PENDING_CLAIM: '待领取',
  CLAIMED: '已领取',
  EXPIRED: '已过期',
  CANCELLED: '已撤回',
});

function GrantCard({ grant }: { grant: SentCouponGrantModel }) {
  const { id, templateName, customerName, createdAt } = grant;
  const status = grantStatusAt(grant, ServerClock.instance.now());
  const isPending = status === 'PENDING_CLAIM';
  const isUsed = status === 'CLAIMED' && grant.couponStatus === 'USED';
  const active = isPending || (status === 'CLAIMED' && !isUsed);
  const receiver = `发给 ${customerName}`;
  const title = faceTextOf(grant) ? undefined : couponDisplayTitle(templateName, grant);
  return (
    <CorvaneCouponCard active={active} testId={`grant:${id}`}>
      <CouponTicketRow active={active} face={<Face grant={grant} active={active} />}>
        <div className={grantStyles.facts}>
          <CorvaneText className={grantStyles.title}>{title ?? receiver}</CorvaneText>
          {title && <CorvaneText className={grantStyles.detail}>{receiver}</CorvaneText>}
          <CorvaneText className={grantStyles.detail}>{clockText(createdAt)} 发送</CorvaneText>
          <div className={grantStyles.end}>
            <CorvaneStatusText
              text={isUsed ? '已使用' : (statusLabels[status] ?? '状态待更新')}
              tone={isPending ? 'warning' : 'neutral'}
              className={styles.status}
            />
            {isPending && <WithdrawButton grantId={id} />}
          </div>
        </div>
      </CouponTicketRow>
    </CorvaneCouponCard>
  );
}

/** The worth of an older coupon, which only its title names. */
const faceTextOf = ({
  discountType,
  discountRateBasisPoints,
  fixedAmountCents,
  templateName,
}: SentCouponGrantModel) =>
  (discountType === 'PERCENTAGE' && discountRateBasisPoints !== undefined) ||
  (discountType === 'FIXED_AMOUNT' && fixedAmountCents !== undefined)
    ? undefined
    : legacyCouponFaceText(templateName);

function Face({ grant, active }: { grant: SentCouponGrantModel; active: boolean }) {
  const { discountType, discountRateBasisPoints, fixedAmountCents } = grant;
  const color = active ? 'highlight' : 'textSecondary';
  if (discountType === 'PERCENTAGE' && discountRateBasisPoints !== undefined) {
    return <CouponRateFace rateBasisPoints={discountRateBasisPoints} color={color} />;
  }
  if (discountType === 'FIXED_AMOUNT' && fixedAmountCents !== undefined) {
    return <CorvanePriceText amountCents={fixedAmountCents} size="display" color={color} trimTrailingZeros />;
  }
  const text = faceTextOf(grant);
  if (!text) return <CorvaneIcon icon="coupon" size={32} color={color} />;
  return (
    <CorvaneText className={grantStyles.face} color={color}>
      {text}
    </CorvaneText>
  );
}

const showFailure = (error: unknown) =>
  CorvaneToast.error(errorText(error, '撤回失败，请稍后重试', [ApiException]));

function WithdrawButton({ grantId }: { grantId: string }) {
  const providers = useProviders();
  const route = useRoute();
  const isWithdrawing = useValue(withdrawCouponGrant.lane(grantId)) !== undefined;
  const withdraw = useAction(async () => {
    const isConfirmed = await showCorvaneConfirmDialog(route, '确认撤回', '撤回这张优惠券？', {
      message: '撤回后客户将无法领取，已领取的券不能撤回。',
      destructive: true,
    });
    if (!isConfirmed) return;
    await withdrawCouponGrant(providers, grantId);
    return { success: '优惠券已撤回' };
  }, showFailure);
  return (
    <CorvaneButton
      type="outlined"
      size="compact"
      label="撤回"
      loading={isWithdrawing}
      loadingLabel="撤回中…"
      onPressed={() => void withdraw.run()}
    />
  );
}
