/*
 * Loads the technician's profile and lays out the cards under it, letting the application stage
 * and two feature switches decide which entries appear. WorkerMyPage waits for the profile through
 * Loaded and hands it to the header and to Cards, so neither has to deal with a profile that isn't
 * there yet. Cards turns each destination into a tap handler, or into undefined where it isn't
 * offered, and ShortcutCard leaves out the entries without a handler. Pulling down refreshes the
 * overview through the providers.
 */
import activePicture from '#assets/images/order-status-active.svg';
import afterSalesPicture from '#assets/images/order-status-after-sales.svg';
import couponPicture from '#assets/images/profile-tool-coupon.svg';
import settingsPicture from '#assets/images/profile-tool-settings-filled.svg';
import customerModePicture from '#assets/images/worker-customer-mode-background.svg';
import galleryPicture from '#assets/images/worker-tool-gallery.svg';
import postsPicture from '#assets/images/worker-tool-posts.svg';
import receivingPicture from '#assets/images/worker-tool-receiving.svg';
import reviewsPicture from '#assets/images/worker-tool-reviews.svg';
import financePicture from '#assets/workbench/income_details.svg';
import pendingPicture from '#assets/workbench/pending_order_list.svg';
import completedPicture from '#assets/workbench/today_orders.svg';
import { useModeSwitch } from '#features/app-mode/views.ts';
import { postsEnabledProvider, reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { openOwnPosts } from '#features/content/routes.ts';
import { openWorkerCouponGrants } from '#features/coupon/routes.ts';
import { openWorkerFinance } from '#features/finance/routes.ts';
import { openMerchantOpening, openWorkerApplication } from '#features/onboarding/routes.ts';
import { openWorkerOrders } from '#features/order-pages/routes.ts';
import type { OrderListTab } from '#features/orders/domain/order-list-tab.ts';
import type { WorkerProfile } from '#features/profile/domain/worker-profile.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { openSettings, openWorkerGallery } from '#features/profile/routes.ts';
import { openWorkerReviews } from '#features/reviews/routes.ts';
import { type OpenPage, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneProfileStyle } from '#shared/ui/account/corvane-profile-style.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { refreshWorkerOverview } from '../application/profile-overview.ts';
import { CorvaneProfileSceneCard } from './corvane-profile-scene-card.tsx';
import { ShortcutCard } from './shortcut-card.tsx';
import styles from './worker-my-page.module.css';
import { WorkerProfileHeader } from './worker-profile-header.tsx';
import { WorkerStatisticsCard } from './worker-statistics-card.tsx';

/** The technician's tab 我的. */
export function WorkerMyPage() {
  // Taken here because refreshWorkerOverview is called from a callback, where a hook couldn't be
  // used to reach the providers.
  const providers = useProviders();
  return (
    <CorvanePage backgroundColor={CorvaneProfileStyle.pageBackground} scrollsInside>
      <Loaded from={workerProfileProvider} failure="资料加载失败">
        {({ profile }) => (
          <CorvaneRefresh
            isBeneathClock
            onRefresh={() => refreshWorkerOverview(providers)}
            className={styles.content}
          >
            <WorkerProfileHeader profile={profile} />
            <Cards profile={profile} />
          </CorvaneRefresh>
        )}
      </Loaded>
    </CorvanePage>
  );
}

/**
 * A component of its own and not part of the function given to Loaded, because the hooks below
 * need a component to belong to.
 */
function Cards({ profile }: { profile: WorkerProfile }) {
  const route = useRoute();
  const { enterCustomerMode } = useModeSwitch();
  // The limit is about 1.357 and itself still counts as normal. At a scale of 1.3 both cards keep
  // four columns; at 1.4 the orders go to two and the tools to three, which leaves the labels more
  // width.
  const isTextLarge = useTextScale() > 19 / 14;
  // Decides more than visibility: the receiving account leads an approved technician to the
  // merchant opening and everybody else to the application.
  const isApproved = profile.stage === 'approved';
  // Both switches are read up front, whatever the stage, since hooks must run in the same order on
  // each render. This one governs the statistics card as well as the reviews shortcut, so the two
  // appear and vanish by the same switch.
  const hasReviews = useValue(reviewsEnabledProvider);
  const hasPosts = useValue(postsEnabledProvider);

  // Leaving out isOffered means that the entry is there at every stage. For a pending application,
  // opening(openWorkerGallery, false) gives undefined and the shortcut disappears, while
  // opening(openWorkerFinance) still gives a handler.
  const opening = (open: OpenPage, isOffered = true) => (isOffered ? () => void open(route) : undefined);
  // Calling it while rendering only builds the handler; the navigation starts with the tap.
  const orders = (tab: OrderListTab) => () => void openWorkerOrders(route, tab);

  // With an approved stage and both switches on, the tools are seven, in rows of four and three.
  // Before the approval three remain: the receiving account, the finances and the settings.
  // ShortcutCard uses the labels as keys, so they have to differ within a card.
  return (
    <div className={styles.cards}>
      {hasReviews && <WorkerStatisticsCard profile={profile} />}
      {isApproved && (
        <ShortcutCard
          title="订单管理"
          columns={isTextLarge ? 2 : 4}
          onViewAll={orders('all')}
          shortcuts={[
            {
              label: '待接单',
              picture: pendingPicture,
              onTap: orders('pendingAcceptance'),
              testId: 'workerMyPendingOrders',
            },
            {
              label: '进行中',
              picture: activePicture,
              onTap: orders('active'),
              testId: 'workerMyActiveOrders',
            },
            {
              label: '已完成',
              picture: completedPicture,
              onTap: orders('completed'),
              testId: 'workerMyCompletedOrders',
            },
            {
              label: '售后',
              picture: afterSalesPicture,
              onTap: orders('afterSale'),
              testId: 'workerMyAfterSales',
            },
          ]}
        />
      )}
      <ShortcutCard
        title="常用功能"
        columns={isTextLarge ? 3 : 4}
        shortcuts={[
          {
            label: '收款账户',
            picture: receivingPicture,
            onTap: opening(isApproved ? openMerchantOpening : openWorkerApplication),
            testId: 'workerReceivingEntry',
          },
          { label: '资金流水', picture: financePicture, onTap: opening(openWorkerFinance) },
          {
            label: '客户评价',
            picture: reviewsPicture,
            onTap: opening(openWorkerReviews, isApproved && hasReviews),
            testId: 'workerMyReviewsEntry',
          },
          { label: '发券记录', picture: couponPicture, onTap: opening(openWorkerCouponGrants, isApproved) },
          { label: '生活照', picture: galleryPicture, onTap: opening(openWorkerGallery, isApproved) },
          { label: '我的动态', picture: postsPicture, onTap: opening(openOwnPosts, isApproved && hasPosts) },
          {
            label: '系统设置',
            picture: settingsPicture,
            // Written out because opening passes nothing but the route, and the settings also need
            // to be told which mode they are opened for.
            onTap: () => void openSettings(route, 'worker'),
            testId: 'workerSystemSettingsEntry',
          },
        ]}
      />
      <CorvaneProfileSceneCard
        title="用户模式"
        subtitle="发现服务，轻松预约"
        image={customerModePicture}
        onTap={() => void enterCustomerMode()}
        testId="workerCustomerModeCard"
      />
    </div>
  );
}
