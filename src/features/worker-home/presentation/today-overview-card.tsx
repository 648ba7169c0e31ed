/*
 * Draws the technician's summary card: the switch for taking orders, today's figures, and the
 * finance entry where that page can be had. A tap on the switch goes through useSwitchAvailability
 * to the availability controller, whose state is the position being switched to, or undefined at
 * rest. Availability puts that target before the loaded work status, so the switch moves at once
 * and falls back to the loaded status when the controller clears it. The figures come from the
 * summary provider on their own, with a dash for what is missing and a retry button after a
 * failure.
 */
import type { ReactNode } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { workerWorkbenchSummaryProvider } from '#features/orders/providers.ts';
import { workerServiceAreaProvider } from '#features/service-area/providers.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { useLaterPage } from '#shared/application/feature-slots.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  CorvaneWorkbenchImage,
  type WorkbenchArtwork,
} from '#shared/ui/workbench/corvane-workbench-image.tsx';
import { CorvaneWorkbenchIncome } from '#shared/ui/workbench/corvane-workbench-income.tsx';
import { workerHomeAvailabilityProvider } from '../application/worker-home-availability-controller.ts';
import styles from './today-overview-card.module.css';

/** Whether the technician takes orders, and what today brings. */
export function TodayOverviewCard({ onOrders }: { onOrders: () => void }) {
  const container = useContainer();
  const navigator = useNavigator();
  const openFinancePage = useLaterPage('workerFinance');
  // Stays undefined when there is no finance page to open. That one value both turns the income
  // metric into plain content and hides the finance row.
  const openFinance = openFinancePage && (() => void openFinancePage(navigator));
  const { value: summary, error, loading } = useValue(workerWorkbenchSummaryProvider);
  // Compared with undefined below, so that an income of 0 cents still shows as an amount.
  const incomeCents = summary?.todayEstimatedIncomeCents;
  return (
    <CorvaneSurfaceCard padding={16} radius={16} className={styles.card} testId="workerHomeSummaryCard">
      <Availability />
      <div className={styles.metrics}>
        <Metric icon="today_income" label="今日预计收入" onTap={openFinance}>
          {incomeCents === undefined ? '—' : <CorvaneWorkbenchIncome amountCents={incomeCents} />}
        </Metric>
        <Metric icon="today_orders" label="今日订单" onTap={onOrders}>
          {summary?.todayOrderCount ?? '—'}
        </Metric>
      </div>
      {openFinance && (
        <CorvanePressable className={styles.finance} onPressed={openFinance}>
          <CorvaneWorkbenchImage name="income_details" size={20} />
          <CorvaneText variant="body">收入明细</CorvaneText>
          <CorvaneDisclosureArrow size={16} />
        </CorvanePressable>
      )}
      {error !== undefined && (
        <CorvaneButton
          type="text"
          size="small"
          label="数据加载失败，点击重试"
          loading={loading}
          onPressed={() => container.invalidate(workerWorkbenchSummaryProvider)}
        />
      )}
    </CorvaneSurfaceCard>
  );
}

function Availability() {
  const { value: area, error } = useValue(workerServiceAreaProvider);
  // Three values count here: true and false are the position on its way, undefined means that no
  // switch is running. A truthiness check would take a switch to resting for no switch at all.
  const target = useValue(workerHomeAvailabilityProvider);
  const switching = useSwitchAvailability();
  // The comparison binds tighter than ??, so this reads as the target or else whether the status
  // is AVAILABLE. With target false and a loaded AVAILABLE, the result is false: the switch
  // already shows resting.
  const isOn = target ?? area?.workStatus === 'AVAILABLE';
  // Rests on the area alone. Until one is loaded the switch takes no taps and shows neutral texts.
  const isKnown = area !== undefined;
  // A running switch is told first, then a missing area, and last on or off, which means something
  // only once the area is known.
  const subtitle = () => {
    if (target !== undefined) return '正在更新接单状态';
    if (!isKnown) return error === undefined ? '正在加载接单状态' : '状态加载失败，下拉刷新重试';
    return isOn ? '新订单将实时提醒你' : '开启后可接收新订单';
  };
  return (
    <div className={styles.availability} data-on={isKnown && isOn}>
      <CorvaneSwitch
        title={isKnown ? (isOn ? '接单中' : '休息中') : '接单状态'}
        subtitle={subtitle()}
        semanticLabel="接单开关"
        value={isOn}
        onChanged={isKnown ? (isAvailable) => void switching.run(isAvailable) : undefined}
        contentPadding="0 0 0 16px"
        testId="workerHomeAvailabilitySwitch"
      />
      <CorvaneText as="div" variant="secondary" className={styles.advice}>
        {isKnown ? (isOn ? '点击休息' : '点击开启接单') : '\u00a0'}
      </CorvaneText>
    </div>
  );
}

/**
 * Ties the controller's call to its toasts. A failure rejects through setAvailable, which clears
 * its target on the way out, so the switch is back at the loaded status while the error is shown.
 */
function useSwitchAvailability() {
  const container = useContainer();
  const isStillHere = useStillHere();
  return useAction(
    async (isAvailable: boolean) => {
      // False means that another switch was already under way, or that the controller was gone by
      // the end; neither announces a success.
      const hasSwitched = await container.notifier(workerHomeAvailabilityProvider).setAvailable(isAvailable);
      // Asked after the await, since the technician may have left the page in the meantime.
      if (hasSwitched && isStillHere()) CorvaneToast.success(isAvailable ? '已上线接单' : '已切换为休息状态');
    },
    (error) => CorvaneToast.show(errorText(error, '接单状态切换失败，请稍后重试')),
  );
}

interface MetricProps {
  icon: WorkbenchArtwork;
  label: string;
  /**
   * Required yet allowed to be undefined, so a caller has to say outright that a metric leads
   * nowhere.
   */
  onTap: (() => void) | undefined;
  children: ReactNode;
}

function Metric({ icon, label, onTap, children }: MetricProps) {
  // Built once for both forms below, so that a metric looks the same whether or not it can be
  // pressed.
  const content = (
    <>
      <span className={styles.label}>
        <CorvaneWorkbenchImage name={icon} size={20} />
        <CorvaneText variant="secondary">{label}</CorvaneText>
      </span>
      <span className={styles.figure}>
        <FitWidth>{children}</FitWidth>
      </span>
    </>
  );
  // Without a tap a plain div is used, so the metric doesn't pass for a button.
  if (!onTap) return <div className={styles.metric}>{content}</div>;
  return (
    <CorvanePressable className={styles.metric} onPressed={onTap}>
      {content}
    </CorvanePressable>
  );
}
