/*
 * Lays out the technician's home page and joins its parts to the providers they read. Each section
 * watches its own data, so the page itself holds only the attention orders and the way to the
 * orders tab. Those orders decide the layout: with at least one, PendingOrdersSection stands above
 * the tools; with none, OrderStatusRow stands below them, so the two are never shown together.
 * Pulling down runs refreshWorkbench for the page as a whole.
 */
import technician from '#assets/workbench/hero_technician.svg';
import { openMerchantOpening } from '#features/onboarding/routes.ts';
import { workerOrdersProvider, workerWorkbenchSummaryProvider } from '#features/orders/providers.ts';
import { receivingRequirementMessage } from '#features/profile/domain/worker-profile-data.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { workerServiceAreaProvider } from '#features/service-area/providers.ts';
import { openWorkerTravel } from '#features/service-area/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { workerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { refreshWorkbench } from '../application/refresh-workbench.ts';
import { workerAttentionOrdersProvider } from '../application/worker-attention-orders.ts';
import { CorvaneWorkbenchImage } from './corvane-workbench-image.tsx';
import { PendingOrdersSection } from './pending-orders-section.tsx';
import { TodayOverviewCard } from './today-overview-card.tsx';
import styles from './worker-home-page.module.css';
import { WorkerTools } from './worker-tools.tsx';

/** The technician's day at a glance: whether they take orders, what it brings, and what waits for them. */
export function WorkerHomePage() {
  const providers = useProviders();
  // An empty list alone doesn't say that nothing waits. OrderStatusRow therefore reads the orders
  // provider itself to tell loaded, failed and loading apart.
  const attentionOrders = useValue(workerAttentionOrdersProvider);
  // Switches the shell's tab instead of opening a page on the route; the overview card, the
  // pending section and the status row share it.
  const openOrders = () => providers.notifier(workerShellTabProvider).openTab('orders');
  return (
    <CorvaneRefresh isBeneathClock onRefresh={() => refreshWorkbench(providers)} className={styles.page}>
      <WorkbenchHeader />
      <TodayOverviewCard onOrders={openOrders} />
      <SetupAlert />
      {attentionOrders.length > 0 && <PendingOrdersSection orders={attentionOrders} onViewAll={openOrders} />}
      <WorkerTools />
      {attentionOrders.length === 0 && <OrderStatusRow onOpen={openOrders} />}
    </CorvaneRefresh>
  );
}

/** From where the technician sets out. */
function WorkbenchHeader() {
  const route = useRoute();
  const { value: area, hasError } = useValue(workerServiceAreaProvider);
  // Uses || and not ?? so that a name of blanks, trimmed to nothing, also falls through. An area
  // named "  " and a failed load both ask for an address; only a missing area without an error
  // says that it is loading. The result also goes into the button's semantic label.
  const place = area?.locationName?.trim() || (area || hasError ? '设置接单地址' : '地址加载中');
  return (
    <header className={styles.header}>
      <CorvaneText as="h1" className={styles.title}>
        接单位置
      </CorvaneText>
      <CorvanePressable
        className={styles.location}
        onPressed={() => void openWorkerTravel(route)}
        semanticLabel={`接单位置：${place}，点击管理接单地址`}
        testId="workerHomeLocationButton"
      >
        <CorvaneWorkbenchImage name="location_pin" size={20} />
        <CorvaneText maxLines={2} className={styles.place} testId="workerHomeLocationLabel">
          {place}
        </CorvaneText>
        <CorvaneDisclosureArrow size={16} />
      </CorvanePressable>
      <img src={technician} alt="" className={styles.technician} />
    </header>
  );
}

/** What keeps money from the technician. */
function SetupAlert() {
  const route = useRoute();
  // Only the value is selected, so loading and failure look the same here: both give undefined.
  const profile = useValue(workerProfileProvider, ({ value }) => value);
  // Only a loaded profile that can enter the workbench hides the alert. Without a profile the
  // alert stays and uses the general wording, as receivingRequirementMessage needs a profile to
  // work from.
  if (profile?.canEnterWorkbench) return null;
  return (
    <CorvanePressable className={styles.alert} onPressed={() => void openMerchantOpening(route)}>
      <CorvaneIcon icon="warning" size={22} />
      <span className={styles.alertTexts}>
        <CorvaneText as="div" variant="itemTitle">
          收款账户待完成
        </CorvaneText>
        <CorvaneText as="div" variant="secondary">
          {profile ? receivingRequirementMessage(profile) : '请按平台要求完成商户收款认证。'}
        </CorvaneText>
      </span>
      <CorvaneDisclosureArrow size={18} />
    </CorvanePressable>
  );
}

/** Says that nothing waits, or why that isn't known. */
function OrderStatusRow({ onOpen }: { onOpen: () => void }) {
  const providers = useProviders();
  const orders = useValue(workerOrdersProvider);
  // The count comes from the summary, not from the orders, so either can be there without the
  // other. The badge needs both; a count of 0 is still drawn, with data-waiting false.
  const count = useValue(workerWorkbenchSummaryProvider, ({ value }) => value?.pendingOrderCount);
  // One match picks text and tap together, so they can't disagree. The type argument makes onTap
  // optional, which lets the loading case leave it out.
  const { text, onTap } = orders.match<{ text: string; onTap?: () => void }>({
    value: () => ({ text: '待处理订单', onTap: onOpen }),
    error: () => ({
      text: '订单加载失败，点击重试',
      // After a failure the tap loads the orders again in place and doesn't leave for the orders
      // tab.
      onTap: () => providers.reset(workerOrdersProvider),
    }),
    // Without onTap the row has nothing to press and the arrow below is left out too.
    loading: () => ({ text: '正在加载订单' }),
  });
  return (
    <CorvanePressable className={styles.statusRow} onPressed={onTap} testId="workerHomeOrderStatusRow">
      <CorvaneWorkbenchImage name="pending_order_list" size={24} />
      <CorvaneText variant="itemTitle" className={styles.statusText}>
        {text}
      </CorvaneText>
      {orders.value && count !== undefined && (
        <span
          className={styles.count}
          data-waiting={count > 0}
          role="img"
          aria-label={`${count} 笔待处理订单`}
        >
          {count}
        </span>
      )}
      {onTap && <CorvaneDisclosureArrow size={18} />}
    </CorvanePressable>
  );
}
