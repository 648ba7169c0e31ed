import type { WorkerEstimatedSettlementModel } from '#api/worker-finance-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { monthDayTimeText } from '#shared/format/dates.ts';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { estimatedSettlementsProvider } from '../application/worker-finance.ts';
import styles from './estimated-settlements.module.css';
import { openEstimatedSettlement } from './finance-detail-sheets.tsx';
import { FinanceCard, FinanceRow } from './finance-rows.tsx';

/** What finished orders will bring, and when. */
export const EstimatedSettlements = () => (
  <Loaded from={estimatedSettlementsProvider} failure="预计结算加载失败">
    {(settlements) =>
      settlements.length === 0 ? (
        <CorvaneEmpty type="orders" title="暂无待结算订单" />
      ) : (
        <>
          <div className={styles.heading}>
            <CorvaneSectionTitle title="待结算订单" />
            <CorvaneText variant="secondary">结算完成后进入正式流水</CorvaneText>
          </div>
          <FinanceCard>
            <CorvaneDividedRows indent={64}>
              {settlements.map((settlement) => (
                <SettlementRow key={settlement.orderNo} settlement={settlement} />
              ))}
            </CorvaneDividedRows>
          </FinanceCard>
        </>
      )
    }
  </Loaded>
);

function SettlementRow({ settlement }: { settlement: WorkerEstimatedSettlementModel }) {
  const route = useRoute();
  const { serviceName, status, estimatedNetIncomeCents } = settlement;
  return (
    <FinanceRow
      icon="clock"
      tone="orange"
      title={`${serviceName}-待结算`}
      detail={
        <CorvaneText color={status === 'FAILED' ? 'error' : undefined}>{statusText(settlement)}</CorvaneText>
      }
      amountCents={estimatedNetIncomeCents}
      note="预计到手"
      onTap={() => void openEstimatedSettlement(route, settlement)}
    />
  );
}

function statusText({ status, eligibleAt }: WorkerEstimatedSettlementModel) {
  if (status === 'PENDING') return `${monthDayTimeText(eligibleAt)} 后可结算`;
  return waitingTexts[status] ?? '待结算';
}

const waitingTexts = lookupTable({ READY: '等待结算', PROCESSING: '结算处理中', FAILED: '结算待处理' });
