/*
 * Draws the summary card of the workbench: the switch for taking orders, today's income and order
 * count, and a way to the finance pages. The card reads the summary provider while Availability
 * reads the service area, so each shows its own loading and failure states and one can fail
 * without hiding the other. A tap on the switch runs the switchWorkStatus command; whatever change
 * sits in that command's lane is laid over the loaded area before anything is drawn. Figures that
 * haven't arrived show as a dash, and a failed summary adds a retry button that invalidates its
 * provider.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { openWorkerFinance } from '#features/finance/routes.ts';
import { workerWorkbenchSummaryProvider } from '#features/orders/providers.ts';
import { switchWorkStatus, workerServiceAreaProvider } from '#features/service-area/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { CorvaneWorkbenchImage, type WorkbenchArtwork } from './corvane-workbench-image.tsx';
import { CorvaneWorkbenchIncome } from './corvane-workbench-income.tsx';
import styles from './today-overview-card.module.css';

/** Whether the technician takes orders, and what today brings. */
export function TodayOverviewCard({ onOrders }: { onOrders: () => void }) {
  const providers = useProviders();
  const route = useRoute();
  const openFinance = () => void openWorkerFinance(route);
  const { value: summary, error, loading } = useValue(workerWorkbenchSummaryProvider);
  // Stays undefined until a summary is there. The check below compares with undefined, not
  // truthiness, so an income of 0 cents is drawn as an amount and not as a dash.
  const incomeCents = summary?.todayEstimatedIncomeCents;
  // The ref has to sit on the row of metrics, the same element that takes the stacked style when
  // the flag is set.
  const [metrics, isStacked] = useCompactLayout({ minWidth: 240 });
  return (
    <CorvaneSurfaceCard padding={16} radius={16} className={styles.card} testId="workerHomeSummaryCard">
      <Availability />
      <div ref={metrics} className={clsx(styles.metrics, isStacked && styles.stacked)}>
        <Metric icon="today_income" label="今日预计收入" onTap={openFinance}>
          {incomeCents === undefined ? '—' : <CorvaneWorkbenchIncome amountCents={incomeCents} />}
        </Metric>
        <span className={styles.line} />
        <Metric isCentred icon="today_orders" label="今日订单" onTap={onOrders}>
          {summary?.todayOrderCount ?? '—'}
        </Metric>
      </div>
      <CorvanePressable className={styles.finance} onPressed={openFinance}>
        <CorvaneWorkbenchImage name="income_details" size={20} />
        <CorvaneText variant="body">收入明细</CorvaneText>
        <CorvaneDisclosureArrow size={16} />
      </CorvanePressable>
      {error !== undefined && (
        <CorvaneButton
          type="text"
          size="small"
          label="数据加载失败，点击重试"
          loading={loading}
          onPressed={() => providers.invalidate(workerWorkbenchSummaryProvider)}
        />
      )}
    </CorvaneSurfaceCard>
  );
}

function Availability() {
  const providers = useProviders();
  const { value: area, error } = useValue(workerServiceAreaProvider);
  const change = useValue(switchWorkStatus.lane());
  // Without a loaded area this is undefined even if a change is under way, as there is nothing to
  // lay it over. With an area but no change, or a change that yields nothing, the area is shown as
  // loaded.
  const shown = area && (change?.over(area) ?? area);
  // An area that isn't known counts as off, so the switch rests at off while loading; the texts
  // and the missing onChanged tell that apart from a technician who is resting.
  const isOn = shown?.workStatus === 'AVAILABLE';
  // The threshold is about 1.286 and is exclusive: a scale of 1.25 keeps the normal layout, 1.3
  // takes the large one.
  const isTextLarge = useTextScale() > 18 / 14;
  // The argument is the position asked for, not the current one. A rejected command skips the
  // success text and ends in the failure toast.
  const switching = useAction(async (isAvailable: boolean) => {
    await switchWorkStatus(providers, isAvailable ? 'AVAILABLE' : 'OFFLINE');
    return { success: isAvailable ? '已上线接单' : '已切换为休息状态' };
  }, failureToast('接单状态切换失败，请稍后重试'));
  // The order matters: a running change comes first, then a missing area, and only then on or off,
  // because isOn is also false when nothing is known.
  const subtitle = () => {
    if (change) return '正在更新接单状态';
    if (!shown) return error === undefined ? '正在加载接单状态' : '状态加载失败，下拉刷新重试';
    return isOn ? '新订单将实时提醒你' : '开启后可接收新订单';
  };
  return (
    <div className={clsx(styles.availability, isTextLarge && styles.large)} data-on={isOn}>
      <CorvaneSwitch
        title={shown ? (isOn ? '接单中' : '休息中') : '接单状态'}
        subtitle={subtitle()}
        semanticLabel="接单开关"
        value={isOn}
        onChanged={shown && ((isAvailable) => void switching.run(isAvailable))}
        contentPadding="0 0 0 16px"
        testId="workerHomeAvailabilitySwitch"
      />
      <CorvaneText as="div" variant="secondary" className={styles.advice}>
        {shown ? (isOn ? '点击休息' : '点击开启接单') : '\u00a0'}
      </CorvaneText>
    </div>
  );
}

interface MetricProps {
  icon: WorkbenchArtwork;
  label: string;
  isCentred?: boolean;
  onTap: () => void;
  children: ReactNode;
}

/**
 * isCentred sets both the class and the alignment of FitWidth, so that label and figure line up on
 * the same axis.
 */
function Metric({ icon, label, isCentred = false, onTap, children }: MetricProps) {
  return (
    <CorvanePressable className={clsx(styles.metric, isCentred && styles.centred)} onPressed={onTap}>
      <span className={styles.label}>
        <CorvaneWorkbenchImage name={icon} size={20} />
        <CorvaneText variant="secondary">{label}</CorvaneText>
      </span>
      <span className={styles.figure}>
        <FitWidth align={isCentred ? 'center' : 'start'}>{children}</FitWidth>
      </span>
    </CorvanePressable>
  );
}
