/*
 * Turns a technician's after-sales into the plain entries that a shared history card draws. Each
 * entry gets its title from the reason code, unless the case is an unreachable fee, which has a
 * fixed title of its own. The tone comes from the status alone, while the status label is worked
 * out from the whole after-sale.
 */
import type { WorkerAfterSaleModel } from '#api/worker-after-sales-models.ts';
import { workerAfterSaleReasonLabel } from '#features/after-sales/domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import {
  workerAfterSaleDisplayLabel,
  workerAfterSaleStatus,
} from '#features/after-sales/domain/worker-after-sale-format.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { AfterSaleHistoryCard } from '../after-sale-history-card.tsx';

interface WorkerAfterSaleHistoryCardProps {
  afterSales: readonly WorkerAfterSaleModel[];
  onOpen: (afterSale: WorkerAfterSaleModel) => void;
}

/** All after-sales of an order, as its technician reads them. */
export const WorkerAfterSaleHistoryCard = ({ afterSales, onOpen }: WorkerAfterSaleHistoryCardProps) => (
  <AfterSaleHistoryCard
    entries={afterSales.map((afterSale) => ({
      id: afterSale.id,
      title: isUnreachableFeeCase(afterSale)
        ? '违约扣费 · 客户失联'
        : workerAfterSaleReasonLabel(afterSale.reasonCode),
      subtitle: dateTimeText(afterSale.createdAt),
      statusLabel: workerAfterSaleDisplayLabel(afterSale),
      tone: workerAfterSaleStatus(afterSale.status).tone,
      // The entry itself carries only an id and texts, so the closure hands the full model back to
      // the caller.
      onTap: () => onOpen(afterSale),
    }))}
  />
);
