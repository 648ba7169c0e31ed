/*
 * Lists who asked for an after-sale, why, when and under which number. The caller passes the
 * reason already in words and decides by requestedCents whether the amount gets a row, so the card
 * needs to know nothing of reason codes or fee cases.
 */
import { lookupTable } from '#runtime/lookup-table.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';

interface AfterSaleApplicationCardProps {
  /**
   * Asks for no more than the fields it shows, so any model that has them will do.
   */
  afterSale: {
    readonly id: string;
    readonly initiatorType: string;
    readonly reasonText?: string | undefined;
    readonly createdAt: Date;
  };
  reason: string;
  /** How much the customer asks back, where nothing else on the page shows it. */
  requestedCents?: number | undefined;
}

/**
 * Every other initiator, an unknown one included, is shown as the customer.
 */
const initiators = lookupTable({ WORKER: '技师', ADMIN: '平台' });

/** Who asked for an after-sale, and why. */
export function AfterSaleApplicationCard({
  afterSale,
  reason,
  requestedCents,
}: AfterSaleApplicationCardProps) {
  // A number of 13 characters or more is cut to its first five and last four, so abcdefghijklmnop
  // reads abcde...mnop, but copying takes it whole. An explanation of nothing but blanks counts as
  // not given.
  const { id, initiatorType, reasonText, createdAt } = afterSale;
  return (
    <CorvaneOrderDetailGroup title="申请信息">
      <CorvaneOrderDetailRow label="发起方" value={initiators[initiatorType] ?? '客人'} />
      <CorvaneOrderDetailRow label="售后原因" value={reason} />
      {requestedCents !== undefined && (
        <CorvaneOrderDetailRow label="申请退款金额" value={yuanText(requestedCents)} />
      )}
      <CorvaneOrderDetailRow label="申请说明" value={reasonText?.trim() || '未填写'} />
      <CorvaneOrderDetailRow label="申请时间" value={dateTimeText(createdAt)} />
      <CorvaneOrderDetailRow
        label="售后编号"
        value={id.length < 13 ? id : `${id.slice(0, 5)}...${id.slice(-4)}`}
        actionIcon="copy"
        semanticLabel="复制售后编号"
        onTap={() => void copyText(id, '售后编号已复制')}
        testId="copyAfterSaleNumber"
      />
    </CorvaneOrderDetailGroup>
  );
}
