/*
 * Lists the after-sales of an order, and opens the detail page of the one pressed. Rows stand in
 * the order in which the list arrives, as nothing here sorts it, so the caller must pass the
 * newest first. A fee case about an unreachable customer gets a fixed title in place of its
 * reason's label. The status text is worked out from the whole after-sale, but its tone from the
 * status alone.
 */
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerAfterSaleReasonLabel } from '#features/after-sales/domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import {
  workerAfterSaleDisplayLabel,
  workerAfterSaleStatus,
} from '#features/after-sales/domain/worker-after-sale-format.ts';
import { openWorkerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneOrderDetailGroup } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './worker-after-sale-history-card.module.css';

/** All after-sales of an order, the newest first, as its technician reads them. */
export function WorkerAfterSaleHistoryCard({ afterSales }: { afterSales: readonly WorkerAfterSaleModel[] }) {
  // The detail opens from the route this card lies on. The after-sale goes along with its id, so
  // the page has the data already at hand here.
  const route = useRoute();
  // An empty list still draws the group, with “共 0 笔” as its note; a caller that wants no card
  // then has to leave it out.
  return (
    <CorvaneOrderDetailGroup title="售后记录" note={`共 ${afterSales.length} 笔`}>
      <CorvaneDividedRows indent={0} endIndent={0}>
        {afterSales.map((afterSale) => (
          <CorvanePressable
            key={afterSale.id}
            className={styles.row}
            onPressed={() => void openWorkerAfterSaleDetail(route, afterSale.id, afterSale)}
          >
            <span className={styles.texts}>
              <CorvaneText as="div" variant="body">
                {isUnreachableFeeCase(afterSale)
                  ? '违约扣费 · 客户失联'
                  : workerAfterSaleReasonLabel(afterSale.reasonCode)}
              </CorvaneText>
              <CorvaneText as="div" variant="secondary">
                {dateTimeText(afterSale.createdAt)}
              </CorvaneText>
            </span>
            <CorvaneStatusText
              text={workerAfterSaleDisplayLabel(afterSale)}
              tone={workerAfterSaleStatus(afterSale.status).tone}
            />
          </CorvanePressable>
        ))}
      </CorvaneDividedRows>
    </CorvaneOrderDetailGroup>
  );
}
