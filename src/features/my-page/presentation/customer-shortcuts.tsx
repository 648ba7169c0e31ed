/*
 * Draws the two cards of shortcuts on the customer's page, one for orders by state and one for
 * tools. Both hand a list of entries to the same card component and take their number of columns
 * from the text scale. Order entries share one opening routine that renews the order data around
 * the visit, while the tools simply open their page. Counts come from providers and are left
 * undefined as long as there is nothing to show.
 */
import activePicture from '#assets/images/order-status-active.svg';
import afterSalesPicture from '#assets/images/order-status-after-sales.svg';
import couponPicture from '#assets/images/profile-tool-coupon.svg';
import feedbackPicture from '#assets/images/profile-tool-feedback.svg';
import followingPicture from '#assets/images/profile-tool-following.svg';
import helpPicture from '#assets/images/profile-tool-help.svg';
import historyPicture from '#assets/images/profile-tool-history.svg';
import reportPicture from '#assets/images/profile-tool-report.svg';
import settingsPicture from '#assets/images/profile-tool-settings-filled.svg';
import supportPicture from '#assets/images/profile-tool-support.svg';
import addressPicture from '#assets/workbench/location_pin.svg';
import pendingAcceptancePicture from '#assets/workbench/pending_order_list.svg';
import pendingPaymentPicture from '#assets/workbench/today_income.svg';
import completedPicture from '#assets/workbench/today_orders.svg';
import { openAddresses } from '#features/address/routes.ts';
import { openCouponWallet } from '#features/coupon/routes.ts';
import { openLegalDocument } from '#features/legal/routes.ts';
import { type CustomerOrdersInitialFilter, openOrders } from '#features/order-pages/routes.ts';
import { customerOrderSummaryProvider, customerOrderTabsProvider } from '#features/orders/providers.ts';
import { openSupportCentre } from '#features/portal/routes.ts';
import { openSettings } from '#features/profile/routes.ts';
import { supportUnreadCountProvider } from '#features/support-chat/providers.ts';
import { openSupportChat } from '#features/support-chat/routes.ts';
import { openFollowedWorkers, openViewedWorkers } from '#features/worker-relations/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { ShortcutCard } from './shortcut-card.tsx';

/** Large texts get fewer shortcuts in a row. */
const useColumns = () => (useTextScale() > 1.4 ? 3 : 5);

/**
 * Also drawn when the profile couldn't be loaded, so it must not depend on the profile.
 */
export function CustomerOrderShortcuts() {
  const providers = useProviders();
  const route = useRoute();
  // Only the value is selected, so loading and errors don't show here: the counts are just
  // undefined and the shortcuts still work.
  const counts = useValue(customerOrderSummaryProvider, ({ value }) => value);
  // Takes the filter first and returns the tap handler, so open('active') in the list below builds
  // a handler and opens nothing during rendering.
  const open = (filter: CustomerOrdersInitialFilter) => async () => {
    // Comes before the page opens, so that it doesn't start from lists that were loaded earlier.
    providers.read(customerOrderTabsProvider).invalidateLists();
    await openOrders(route, filter);
    // Runs only after openOrders has settled, because orders may have changed in the meantime and
    // the counts have to follow. If opening throws, the counts stay as they were.
    providers.invalidate(customerOrderSummaryProvider);
  };
  // The completed orders carry no count, unlike the other four states. 查看全部 and the shortcuts
  // differ only in the filter they pass to the same routine.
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
 * Apart from the support chat, these entries have no count. Their handlers discard the promise
 * with void, so nothing here waits for a page or refreshes data afterwards.
 */
export function CustomerTools() {
  // Needed only for the help centre, whose opener takes the providers as well as the route.
  const providers = useProviders();
  const route = useRoute();
  // Read through a provider, so the mark at 联系客服 follows new answers while this page is open.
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
          onTap: () => void openAddresses(route),
          testId: 'customerAddressTool',
        },
        {
          label: '优惠券',
          picture: couponPicture,
          onTap: () => void openCouponWallet(route),
          testId: 'customerCouponTool',
        },
        {
          label: '我的关注',
          picture: followingPicture,
          onTap: () => void openFollowedWorkers(route),
          testId: 'customerFollowedWorkersTool',
        },
        {
          label: '浏览记录',
          picture: historyPicture,
          onTap: () => void openViewedWorkers(route),
          testId: 'customerWorkerViewHistoryTool',
        },
        {
          label: '我的举报',
          picture: reportPicture,
          // Reports, refunds and feedback all lead to the same support centre; the second argument
          // selects which part of it is meant.
          onTap: () => void openSupportCentre(route, 'reports'),
          testId: 'customerReportTool',
        },
        {
          label: '申诉退款',
          picture: afterSalesPicture,
          // Uses the same picture as 售后 in the order card, but leads to the refunds in the support
          // centre and not to a filtered list of orders.
          onTap: () => void openSupportCentre(route, 'refunds'),
          testId: 'customerAppealTool',
        },
        {
          label: '建议反馈',
          picture: feedbackPicture,
          onTap: () => void openSupportCentre(route, 'feedback'),
          testId: 'customerFeedbackTool',
        },
        {
          label: '联系客服',
          picture: supportPicture,
          count: unreadAnswers,
          // Opens the chat with support, which is separate from the support centre behind the
          // entries above.
          onTap: () => void openSupportChat(route),
          testId: 'customerSupportChatTool',
        },
        {
          label: '帮助中心',
          picture: helpPicture,
          onTap: () => void openLegalDocument(route, providers, 'helpCenter'),
          testId: 'customerHelpCenterTool',
        },
        {
          label: '设置',
          picture: settingsPicture,
          // The settings serve more than one mode, so the mode has to be passed along.
          onTap: () => void openSettings(route, 'customer'),
          testId: 'customerSettingsButton',
        },
      ]}
    />
  );
}
