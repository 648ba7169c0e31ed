/*
 * Puts together the finance page and runs a withdrawal from the button to the detail sheet. The
 * page loads the summary first and only then shows the card and its three tabs. Opening the page
 * and pressing the button both look first for an earlier withdrawal that the technician hasn't
 * heard of. The steps of a new withdrawal run as one action, whose running state also disables the
 * button.
 */
import { useEffect } from 'react';
import type { WorkerFinanceSummaryModel } from '#api/worker-finance-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useKept, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvanePinnedTabs } from '#shared/ui/tabs/corvane-pinned-tabs.tsx';
import { CorvaneTabBar } from '#shared/ui/tabs/corvane-tab-bar.tsx';
import { useTabController } from '#shared/ui/tabs/tab-controller.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { withdraw, withdrawalUnderWay } from '../application/withdraw.ts';
import {
  refreshFinance,
  workerFinanceProvider,
  workerWithdrawalsProvider,
} from '../application/worker-finance.ts';
import { leastWithdrawalCents } from '../domain/withdrawal-amount.ts';
import { EstimatedSettlements } from './estimated-settlements.tsx';
import { FinanceSummaryCard } from './finance-summary-card.tsx';
import { tellOfFoundWithdrawal } from './found-withdrawal.ts';
import { OrderIncome } from './order-income.tsx';
import { askWithdrawalAmount } from './withdrawal-amount-sheet.tsx';
import { openWithdrawal } from './withdrawal-sheet.tsx';
import { Withdrawals } from './withdrawals.tsx';
import styles from './worker-finance-page.module.css';

const labels = ['订单收支', '待结算', '提现'];
/**
 * The position of 提现 in the labels and of Withdrawals in the pages below; the three have to be
 * changed together.
 */
const withdrawalTab = 2;

/** What a technician has earned, what is on its way, and the button that has it paid out. */
export function WorkerFinancePage() {
  const providers = useProviders();
  // Runs when the page appears, without waiting for the summary, so an earlier withdrawal is also
  // told when the summary fails to load.
  useEffect(() => void tellOfFoundWithdrawal(providers), [providers]);
  return (
    <CorvanePage scrollsInside appBar={<CorvaneAppBar title="资金流水" />}>
      <Loaded from={workerFinanceProvider} failure="资金流水加载失败">
        {(summary) => <Finance summary={summary} />}
      </Loaded>
    </CorvanePage>
  );
}

function Finance({ summary }: { summary: WorkerFinanceSummaryModel }) {
  const providers = useProviders();
  const tabs = useTabController();
  const withdrawal = useWithdrawal(() => tabs.select(withdrawalTab));
  // Two sources are joined in the card: this shared one, and the local action, which is already
  // running while the amount is still being asked for.
  const isWithdrawing = useValue(withdrawalUnderWay) !== undefined;
  const attempt = useAttempt();
  const refresh = () =>
    attempt(async () => {
      // A refresh that didn't work is reported as a notice, while the amounts on screen stay.
      if (!(await refreshFinance(providers))) return { notice: '刷新失败，当前金额可能不是最新，请重试' };
    });
  // Their tab shows them at once.
  useKept(workerWithdrawalsProvider);
  return (
    <CorvanePinnedTabs
      tabs={tabs}
      header={
        <FinanceSummaryCard
          summary={summary}
          isWithdrawing={isWithdrawing || withdrawal.isRunning}
          onWithdraw={() => void withdrawal.run()}
        />
      }
      bar={<CorvaneTabBar tabs={tabs} labels={labels} className={styles.bar} testId="workerFinanceTabs" />}
      pages={[
        <OrderIncome key="income" />,
        <EstimatedSettlements key="settlements" />,
        <Withdrawals key="withdrawals" />,
      ]}
      onRefresh={refresh}
    />
  );
}

/** From the amount to the withdrawal, which shows among the others. */
function useWithdrawal(showWithdrawals: () => void) {
  const providers = useProviders();
  const route = useRoute();
  // The order matters: an earlier withdrawal ends the run before a second one can be made, and the
  // balance is awaited before the amount is asked for, as it is the limit for it. What throws on
  // the way goes to the failure toast.
  return useAction(async () => {
    if (await tellOfFoundWithdrawal(providers)) return;
    // After a failed load nobody may be trying again: the old failure isn't the answer.
    const { hasError } = providers.read(workerFinanceProvider);
    const summary = hasError
      ? providers.refresh(workerFinanceProvider)
      : providers.outcome(workerFinanceProvider);
    // A summary without a balance counts as 0 and so ends in the notice below. The check is needed
    // although the button has made it too, because the awaited summary may be newer than the one
    // drawn.
    const { withdrawableBalanceCents = 0 } = await summary;
    if (withdrawableBalanceCents < leastWithdrawalCents) {
      return { notice: '可提现余额暂时无法获取，请稍后重试' };
    }
    const amountCents = await askWithdrawalAmount(route, withdrawableBalanceCents);
    // Closing the sheet without an amount isn't a failure, so the run ends silently.
    if (amountCents === undefined) return;
    const created = await withdraw(providers, amountCents);
    // Reached only when the withdrawal was made. The tab changes before the sheet opens, so the
    // list is what lies behind it. Waiting for the sheet keeps the action running, and the button
    // disabled, until it is closed.
    showWithdrawals();
    await openWithdrawal(route, created);
  }, failureToast());
}
