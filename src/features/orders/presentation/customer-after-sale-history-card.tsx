/*
 * Turns a customer's after-sales into entries for `AfterSaleHistoryCard`, in the order given, with
 * a footer that tells what can still be claimed. Fee cases about an unreachable customer take a
 * title and label of their own; the others go by reason and status.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { customerAfterSaleReasonLabel } from '#features/after-sales/domain/after-sale-reason-label.ts';
import {
  customerAfterSaleDisplayLabel,
  customerAfterSaleStatus,
} from '#features/after-sales/domain/customer-after-sale-format.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { AfterSaleHistoryCard } from './after-sale-history-card.tsx';

interface CustomerAfterSaleHistoryCardProps {
  afterSales: readonly CustomerOrderAfterSaleModel[];
  /** How much of the order could still be given back. */
  remainingCents: number;
  onOpen: (afterSaleId: string) => void;
}

/** All after-sales of an order, as its customer reads them. */
export const CustomerAfterSaleHistoryCard = ({
  afterSales,
  remainingCents,
  onOpen,
}: CustomerAfterSaleHistoryCardProps) => (
  <AfterSaleHistoryCard
    entries={afterSales.map((afterSale) => {
      const { id, status, reasonCode, createdAt } = afterSale;
      const isFee = isUnreachableFeeCase(afterSale);
      // A fee case uses only the tone from here, as its label is made from the whole after-sale.
      const { label, tone } = customerAfterSaleStatus(status);
      // REFUNDED gets the success tone whatever the status lookup says, in fee cases too.
      return {
        id,
        title: isFee ? '违约扣费 · 客户失联' : customerAfterSaleReasonLabel(reasonCode),
        subtitle: `申请时间 ${dateTimeText(createdAt)}`,
        statusLabel: isFee ? customerAfterSaleDisplayLabel(afterSale) : label,
        tone: status === 'REFUNDED' ? 'success' : tone,
        onTap: () => onOpen(id),
      };
    })}
    footer={remainingCents > 0 ? `剩余可申请 ${yuanText(remainingCents)}` : '已无可退金额'}
  />
);
