/*
 * Draws the customer's profile tab from the account profile: a skeleton while it loads, an error
 * with a retry, or a header with cards below it. Each card reads its own providers, so order
 * counts, feature switches and the technician's state can arrive or fail without replacing the
 * whole page. Taps open other pages through the navigator of the component that was tapped. Only
 * the order card does something after such a page closes: it has its counts read again.
 */
import type { AccountProfileModel } from '#api/account-profile-models.ts';
import activePicture from '#assets/images/order-status-active.svg';
import afterSalesPicture from '#assets/images/order-status-after-sales.svg';
import headerPicture from '#assets/images/profile-header-background.svg';
import invitationPicture from '#assets/images/profile-invitation-background.svg';
import couponPicture from '#assets/images/profile-tool-coupon.svg';
import feedbackPicture from '#assets/images/profile-tool-feedback.svg';
import followingPicture from '#assets/images/profile-tool-following.svg';
import helpPicture from '#assets/images/profile-tool-help.svg';
import historyPicture from '#assets/images/profile-tool-history.svg';
import reportPicture from '#assets/images/profile-tool-report.svg';
import settingsPicture from '#assets/images/profile-tool-settings-filled.svg';
import supportPicture from '#assets/images/profile-tool-support.svg';
import workbenchPicture from '#assets/images/profile-workbench-background.svg';
import addressPicture from '#assets/workbench/location_pin.svg';
import pendingAcceptancePicture from '#assets/workbench/pending_order_list.svg';
import pendingPaymentPicture from '#assets/workbench/today_income.svg';
import completedPicture from '#assets/workbench/today_orders.svg';
import { openAddresses } from '#features/address/routes.ts';
import { useModeSwitch } from '#features/app-mode/routes.ts';
import {
  clientFeatureEnabledProvider,
  invitationEnabledProvider,
} from '#features/client-features/providers.ts';
import { openCouponWallet } from '#features/coupon/routes.ts';
import { openInvitation } from '#features/invitation/routes.ts';
import { openLegalDocument } from '#features/legal/routes.ts';
import { customerOrderSummaryProvider, customerOrderTabsProvider } from '#features/orders/providers.ts';
import { type CustomerOrdersInitialFilter, openOrders } from '#features/orders/routes.ts';
import { openFollowedWorkers, openViewedWorkers } from '#features/worker-relations/routes.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { supportUnreadCountProvider, useLaterPage } from '#shared/application/feature-slots.ts';
import { CorvaneProfileSceneCard } from '#shared/ui/account/corvane-profile-scene-card.tsx';
import { CorvaneProfileSettingsButton } from '#shared/ui/account/corvane-profile-settings-button.tsx';
import { CorvaneProfileStyle } from '#shared/ui/account/corvane-profile-style.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { charactersOf } from '#shared/ui/forms/input-formatter.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import {
  accountProfileBusyProvider,
  accountProfileProvider,
} from '../application/account-profile-controller.ts';
import { refreshCustomerOverview } from '../application/profile-overview.ts';
import { workerProfileProvider } from '../application/worker-profile-controller.ts';
import { maskedPhone, plainPhone } from '../domain/masked-phone.ts';
import { openProfileEditor, openSettings } from '../routes.ts';
import { ProfileAvatar } from './profile-avatar.tsx';
import styles from './profile-page.module.css';
import { ProfileSkeleton } from './profile-skeleton.tsx';
import { ShortcutCard } from './shortcut-card.tsx';

/** The customer's tab 我的, from which everything that is theirs can be reached. */
export function ProfilePage() {
  const container = useContainer();
  const navigator = useNavigator();
  const profile = useValue(accountProfileProvider);
  return (
    <CorvanePage backgroundColor={CorvaneProfileStyle.pageBackground} className={styles.page}>
      {profile.match({
        // The header and cards exist only in this branch, so they can count on a profile being
        // there. Pulling down runs `refreshCustomerOverview` on the container, and the refresh
        // control gets its promise.
        value: (profile) => (
          <CorvaneRefresh onRefresh={() => refreshCustomerOverview(container)} className={styles.content}>
            <ProfileHeader profile={profile} />
            <div className={styles.cards}>
              <InvitationEntry />
              <OrderShortcuts />
              <Tools />
              <WorkerEntry />
            </div>
          </CorvaneRefresh>
        ),
        // The header and the tools card, with their ways to the editor and the settings, are
        // missing here, hence the separate settings button. The retry resets the profile provider,
        // and `match` then picks the branch for its new state.
        error: (error) => (
          <>
            {/* Signing out needs neither a profile nor a network. */}
            <div className={styles.settings}>
              <CorvaneProfileSettingsButton onPressed={() => void openSettings(navigator, 'customer')} />
            </div>
            <CorvaneFetchErrorState
              error={error}
              title="资料加载失败"
              onRetry={() => container.reset(accountProfileProvider)}
            />
          </>
        ),
        loading: () => <ProfileSkeleton />,
      })}
    </CorvanePage>
  );
}

/** How much of a name fits beside the picture, in characters as people see them. */
const longestName = 5;

/**
 * The picture and the name are two separate buttons with the same action, each with its own spoken
 * label. Both open the editor with the profile that is shown at the time of the tap.
 */
function ProfileHeader({ profile }: { profile: AccountProfileModel }) {
  const navigator = useNavigator();
  const isBusy = useValue(accountProfileBusyProvider);
  // While a change of the profile is being saved there is no handler at all, so a second edit
  // can't start from a profile that is about to be replaced. The same flag shows the progress over
  // the picture.
  const edit = isBusy ? undefined : () => void openProfileEditor(navigator, profile);
  // Trimming only decides whether there is a name: one of spaces gives way to the default, but a
  // real name is kept with its spaces. The default has five characters, which is just
  // `longestName`, so it is shown uncut.
  const name = profile.displayName?.trim() ? profile.displayName : '澜栖汇用户';
  // Counted and cut by `charactersOf` rather than by `length`, so that a cut doesn't split an
  // emoji made of several code units. A name of six characters shows its first five and an
  // ellipsis; the spoken label keeps the full name.
  const characters = charactersOf(name);
  // A missing number and one of spaces both end up falsy here, and show the text for an unbound
  // phone instead of a mask.
  const phone = profile.phone?.trim();
  return (
    <header className={styles.header} data-testid="customerProfileHeaderSurface">
      <div className={styles.decoration}>
        <img src={headerPicture} alt="" />
      </div>
      <CorvanePressable onPressed={edit} semanticLabel="编辑个人资料" testId="customerProfileAvatar">
        <ProfileAvatar avatarUrl={profile.avatarUrl} size={72} radius={16} isBusy={isBusy} />
      </CorvanePressable>
      <CorvanePressable
        className={styles.names}
        onPressed={edit}
        semanticLabel={`${name}，编辑昵称和个人资料`}
        testId="customerProfileNameEntry"
      >
        <span className={styles.name} data-testid="customerProfileDisplayName">
          {characters.length > longestName ? `${characters.slice(0, longestName).join('')}…` : name}
          <CorvaneDisclosureArrow size={20} color="#756d63" />
        </span>
        <CorvaneText maxLines={1} className={styles.phone}>
          {phone ? maskedPhone(phone, plainPhone) : '未绑定手机号'}
        </CorvaneText>
      </CorvanePressable>
    </header>
  );
}

function InvitationEntry() {
  const navigator = useNavigator();
  // With the invitation switched off the entry leaves no gap, as nothing is rendered. The hook
  // sits in the condition but runs at each render, as it must.
  if (!useValue(invitationEnabledProvider)) return null;
  return (
    <CorvaneProfileSceneCard
      featured
      title="邀请有礼"
      subtitle="分享邀请码 邀请好友"
      image={invitationPicture}
      onTap={() => void openInvitation(navigator)}
      testId="customerInvitationTool"
    />
  );
}

/** Large texts get fewer shortcuts in a row. */
const useColumns = () => (useTextScale() > 1.4 ? 3 : 5);

/**
 * Shows the orders by state, with counts from the summary, and opens the list for the tapped
 * state. The tile for completed orders has no count on purpose of its data: none is passed to it.
 */
function OrderShortcuts() {
  const container = useContainer();
  const navigator = useNavigator();
  // Has to be taken while rendering, like any hook, but the function it gives is called much
  // later, after the orders page has closed.
  const isStillHere = useStillHere();
  // Takes only the value out of the provider's state. Until there is one `counts` is undefined,
  // and so is each count, while the tiles themselves can already be tapped.
  const counts = useValue(customerOrderSummaryProvider, ({ value }) => value);
  // Calling `open` with a filter only builds the handler; nothing happens before the tap. That is
  // why `open('active')` can stand in the list below without opening a page.
  const open = (filter: CustomerOrdersInitialFilter) => async () => {
    // Must come before the page opens: the lists are marked as outdated first, so the orders page
    // doesn't start from lists kept since an earlier visit.
    container.read(customerOrderTabsProvider).invalidateLists();
    await openOrders(navigator, filter);
    // Runs once the orders page is done, because orders may have changed state there and the
    // counts would be old. If the person is no longer on this page, the summary is left alone.
    if (isStillHere()) container.invalidate(customerOrderSummaryProvider);
  };
  return (
    <ShortcutCard
      title="我的订单"
      columns={useColumns()}
      onViewAll={open('all')}
      viewAllTestId="customerOrderViewAll"
      testId="customerOrderShortcutCard"
      shortcuts={[
        {
          label: '待付款',
          picture: pendingPaymentPicture,
          count: counts?.pendingPayment,
          onTap: open('pendingPayment'),
          testId: 'customerOrderPendingPayment',
        },
        {
          label: '待接单',
          picture: pendingAcceptancePicture,
          count: counts?.pendingAcceptance,
          onTap: open('pendingAcceptance'),
          testId: 'customerOrderPendingAcceptance',
        },
        {
          label: '进行中',
          picture: activePicture,
          count: counts?.active,
          onTap: open('active'),
          testId: 'customerOrderActive',
        },
        {
          label: '已完成',
          picture: completedPicture,
          onTap: open('completed'),
          testId: 'customerOrderCompleted',
        },
        {
          label: '售后',
          picture: afterSalesPicture,
          count: counts?.afterSales,
          onTap: open('afterSales'),
          testId: 'customerOrderAfterSales',
        },
      ]}
    />
  );
}

/**
 * Lists ten tools, which make two full rows of five, or with large text four rows of three columns
 * with a single tool in the last.
 */
function Tools() {
  const container = useContainer();
  const navigator = useNavigator();
  // This and the next page may be undefined, so their tiles use `&&`: without the page `onTap` is
  // undefined too, and the tile stays in its place without an action. Reports, refunds and
  // feedback open the same page and differ only in the section passed to it.
  const openSupportCentre = useLaterPage('supportCentre');
  const openSupportChat = useLaterPage('supportChat');
  // Goes only to the tile for the support chat, as its count.
  const unreadAnswers = useValue(supportUnreadCountProvider);
  return (
    <ShortcutCard
      title="常用工具"
      columns={useColumns()}
      testId="customerCommonToolsCard"
      shortcuts={[
        {
          label: '地址管理',
          picture: addressPicture,
          onTap: () => void openAddresses(navigator),
          testId: 'customerAddressTool',
        },
        {
          label: '优惠券',
          picture: couponPicture,
          onTap: () => void openCouponWallet(navigator),
          testId: 'customerCouponTool',
        },
        {
          label: '我的关注',
          picture: followingPicture,
          onTap: () => void openFollowedWorkers(navigator),
          testId: 'customerFollowedWorkersTool',
        },
        {
          label: '浏览记录',
          picture: historyPicture,
          onTap: () => void openViewedWorkers(navigator),
          testId: 'customerWorkerViewHistoryTool',
        },
        {
          label: '我的举报',
          picture: reportPicture,
          onTap: openSupportCentre && (() => void openSupportCentre(navigator, 'reports')),
          testId: 'customerReportTool',
        },
        {
          label: '申诉退款',
          picture: afterSalesPicture,
          onTap: openSupportCentre && (() => void openSupportCentre(navigator, 'refunds')),
          testId: 'customerAppealTool',
        },
        {
          label: '建议反馈',
          picture: feedbackPicture,
          onTap: openSupportCentre && (() => void openSupportCentre(navigator, 'feedback')),
          testId: 'customerFeedbackTool',
        },
        {
          label: '联系客服',
          picture: supportPicture,
          count: unreadAnswers,
          onTap: openSupportChat && (() => void openSupportChat(navigator)),
          testId: 'customerSupportChatTool',
        },
        {
          label: '帮助中心',
          picture: helpPicture,
          // Unlike the other openers in this card, this one also needs the container, besides the
          // navigator and the name of the document.
          onTap: () => void openLegalDocument(navigator, container, 'helpCenter'),
          testId: 'customerHelpCenterTool',
        },
        {
          label: '设置',
          picture: settingsPicture,
          // The mode is fixed, since this tab belongs to customers; the button in the error state
          // above passes the same one.
          onTap: () => void openSettings(navigator, 'customer'),
          testId: 'customerSettingsButton',
        },
      ]}
    />
  );
}

/** To the workbench for technicians; for others to the application, while the platform looks for new ones. */
function WorkerEntry() {
  // All hooks are called before the first return, because React needs the same hooks in the same
  // order at each render, whichever case below applies.
  const container = useContainer();
  const navigator = useNavigator();
  const { enterWorkerMode, isSwitching } = useModeSwitch();
  const worker = useValue(workerProfileProvider);
  const isRecruiting = useValue(clientFeatureEnabledProvider('workerRecruitment'));
  const openApplication = useLaterPage('workerApplication');

  // Comes before the check for recruitment, so technicians keep their way to the workbench when no
  // new ones are sought. While the profile isn't loaded the optional chain gives undefined, and
  // the later cases decide.
  if (worker.value?.canEnterWorkbench) {
    return (
      <CorvaneProfileSceneCard
        title="技师工作台"
        subtitle={isSwitching ? '正在切换…' : '管理订单与服务'}
        image={workbenchPicture}
        onTap={() => void enterWorkerMode()}
        testId="customerModeSwitchEntry"
      />
    );
  }
  // Also hides the loading text and the retry below: without recruitment, their outcome would be
  // of no use to someone who isn't known to be a technician.
  if (!isRecruiting) return null;
  // Without a value it is unknown whether the person may enter the workbench, so the application
  // isn't offered yet. A load under way shows a text; one that has ended without a value shows a
  // button that reloads.
  if (!worker.hasValue) {
    return worker.loading ? (
      <p className={styles.status}>入驻状态加载中…</p>
    ) : (
      <CorvaneButton
        type="text"
        label="入驻状态加载失败，点击重试"
        onPressed={() => void container.notifier(workerProfileProvider).reload()}
        testId="customerWorkerEntryRetry"
      />
    );
  }
  // By now a technician profile state is loaded and gives no access to the workbench. The card
  // still needs a page to open, and is left out without one.
  if (!openApplication) return null;
  return (
    <CorvaneProfileSceneCard
      title="商家入驻"
      subtitle="仅限持营业执照的经营主体"
      image={workbenchPicture}
      onTap={() => void openApplication(navigator)}
      testId="customerWorkerApplicationTool"
    />
  );
}
