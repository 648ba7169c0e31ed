/*
 * Shows a customer the after-sales of an order and, below them, how much can still be requested.
 * The card counts and lists what it is given, while each row works out its own wording, badge and
 * way to the detail page. Fees for a customer who couldn't be reached are worded differently from
 * ordinary requests.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { customerAfterSaleReasonLabel } from '#features/after-sales/domain/after-sale-reason-label.ts';
import {
  customerAfterSaleDisplayLabel,
  customerAfterSaleStatus,
} from '#features/after-sales/domain/customer-after-sale-format.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import { openCustomerAfterSaleDetail } from '#features/after-sales/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneStatusBadge } from '#shared/ui/status/corvane-status-badge.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './customer-after-sale-history-card.module.css';

interface CustomerAfterSaleHistoryCardProps {
  /**
   * Rendered in the order given, without sorting; each id is used as a key and must be unique.
   */
  afterSales: readonly CustomerOrderAfterSaleModel[];
  /** How much of the order could still be given back. */
  remainingCents: number;
}

/** All after-sales of an order, the newest first, as its customer reads them. */
export const CustomerAfterSaleHistoryCard = ({
  afterSales,
  remainingCents,
}: CustomerAfterSaleHistoryCardProps) => (
  <CorvaneSurfaceCard padding="16px 16px 12px">
    <div className={styles.header}>
      <CorvaneSectionTitle title="售后记录" />
      <CorvaneText variant="secondary">共 {afterSales.length} 笔</CorvaneText>
    </div>
    <CorvaneDividedRows indent={0} endIndent={0}>
      {afterSales.map((afterSale) => (
        <AfterSaleRow key={afterSale.id} afterSale={afterSale} />
      ))}
    </CorvaneDividedRows>
    <CorvaneInsetDivider />
    <CorvaneText as="p" variant="secondary" className={styles.footer}>
      {remainingCents > 0 ? `剩余可申请 ${yuanText(remainingCents)}` : '已无可退金额'}
    </CorvaneText>
  </CorvaneSurfaceCard>
);

/**
 * A component of its own, so that it can use the route hook and work out its labels for one
 * after-sale at a time.
 */
function AfterSaleRow({ afterSale }: { afterSale: CustomerOrderAfterSaleModel }) {
  const route = useRoute();
  const { id, status, reasonCode, createdAt } = afterSale;
  // Decides both texts: a fee case gets a fixed title instead of its reason, and a badge text
  // drawn from the whole after-sale instead of the status alone.
  const isFee = isUnreachableFeeCase(afterSale);
  // The tone holds for fee cases too, but REFUNDED overrides it below: such a row gets 'success'
  // whatever tone comes back here, while its label stays as it is.
  const { label, tone } = customerAfterSaleStatus(status);
  return (
    <CorvanePressable className={styles.row} onPressed={() => void openCustomerAfterSaleDetail(route, id)}>
      <span className={styles.texts}>
        <CorvaneText as="div" variant="body">
          {isFee ? '违约扣费 · 客户失联' : customerAfterSaleReasonLabel(reasonCode)}
        </CorvaneText>
        <CorvaneText as="div" variant="secondary">
          {`申请时间 ${dateTimeText(createdAt)}`}
        </CorvaneText>
      </span>
      <CorvaneStatusBadge
        text={isFee ? customerAfterSaleDisplayLabel(afterSale) : label}
        tone={status === 'REFUNDED' ? 'success' : tone}
      />
      <CorvaneDisclosureArrow size={18} />
    </CorvanePressable>
  );
}
