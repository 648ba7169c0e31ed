/*
 * Lets a customer say whose side the cause of an after-sale is on, and boils that choice down to
 * one reason code. The chosen `AfterSaleReason` lives with the parent: the card draws it and hands
 * a complete new value to `onChanged`. `initialReason` makes the first value from the order and an
 * application being revised, and `reasonCodeOf` flattens a value to its code. While the order is
 * `EN_ROUTE` the tiles give way to a fixed tag, which matches `initialReason` settling on the
 * personal reason for that status.
 */
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { ChoiceTile, ChoiceTiles } from '#shared/ui/forms/choice-tiles.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneOrderDetailGroup } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneSelectableTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './after-sale-reason-card.module.css';

/** Whose matter it is; the technician's needs a code that says more. */
export type AfterSaleReason =
  { readonly category: 'personal' } | { readonly category: 'merchant'; readonly code?: string };

/**
 * Stands for the whole personal category, and `initialReason` compares against it to recognise
 * that category in an earlier application. It has to stay out of `merchantReasons`, or it would
 * also appear as a technician's reason.
 */
const personalCode = 'CUSTOMER_PERSONAL_REASON';

/**
 * Maps each code that is sent to the label on its tile. The order here is the order of the tiles,
 * and membership decides whether an earlier application's code can be preselected.
 */
const merchantReasons = lookupTable({
  WORKER_CAUSED_CANCELLATION: '无法继续服务',
  WORKER_NO_SHOW: '技师未到达',
  SERVICE_DISSATISFIED: '服务不满意',
  INSUFFICIENT_DURATION: '服务时长不足',
  EXTRA_FEE_DISPUTE: '额外收费争议',
  OTHER: '其他问题',
});

/**
 * Gives `undefined` for a technician's reason that has no detailed code yet, so callers must treat
 * that as an unfinished choice.
 */
export const reasonCodeOf = (reason: AfterSaleReason) =>
  reason.category === 'personal' ? personalCode : reason.code;

export function initialReason(
  { status }: FulfillmentOrderModel,
  revised: CustomerOrderAfterSaleModel | undefined,
): AfterSaleReason {
  // `EN_ROUTE` is checked first, so it outweighs whatever reason the earlier application had.
  if (status === 'EN_ROUTE' || !revised || revised.reasonCode === personalCode)
    return { category: 'personal' };
  const { reasonCode } = revised;
  // Spreading `false` adds nothing, so an unlisted code leaves the category chosen and the detail
  // open. `WORKER_NO_SHOW` gives `{ category: 'merchant', code: 'WORKER_NO_SHOW' }`; a code
  // missing from the table gives `{ category: 'merchant' }`.
  return { category: 'merchant', ...(reasonCode in merchantReasons && { code: reasonCode }) };
}

interface AfterSaleReasonCardProps {
  /** A customer who cancels while the technician is on the way has reasons of their own. */
  isEnRoute: boolean;
  reason: AfterSaleReason;
  /**
   * When undefined, the tiles get no handler either, which is how the parent freezes the choice.
   */
  onChanged: ((reason: AfterSaleReason) => void) | undefined;
}

/**
 * Choosing the technician's side reports a reason without a code, and the detailed tiles then
 * appear with none selected. `SideTile` ignores a press on the selected side, so pressing it again
 * can't wipe a code that was already picked.
 */
export const AfterSaleReasonCard = ({ isEnRoute, reason, onChanged }: AfterSaleReasonCardProps) => (
  <CorvaneOrderDetailGroup title="售后原因">
    {isEnRoute ? (
      <div className={styles.enRoute}>
        <CorvaneSelectableTag label="客人原因" selected onSelected={() => {}} />
        <CorvaneText as="p" variant="secondary">
          技师已出发，用户主动取消按客人原因及订单取消规则处理。
        </CorvaneText>
      </div>
    ) : (
      <>
        <ChoiceTiles columns={[2, 1]} minWidth={260} maxTextScale={17 / 14}>
          <SideTile
            title="客人原因"
            subtitle="行程变更等个人情况"
            selected={reason.category === 'personal'}
            onPressed={onChanged && (() => onChanged({ category: 'personal' }))}
          />
          <SideTile
            title="技师原因"
            subtitle="到达、服务或费用问题"
            selected={reason.category === 'merchant'}
            onPressed={onChanged && (() => onChanged({ category: 'merchant' }))}
          />
        </ChoiceTiles>
        {reason.category === 'merchant' && (
          <>
            <CorvaneText as="p" variant="secondary" className={styles.prompt}>
              请选择具体原因
            </CorvaneText>
            <ChoiceTiles columns={[3, 2]} minWidth={320}>
              {Object.entries(merchantReasons).map(([code, label]) => (
                <ChoiceTile
                  key={code}
                  selected={reason.code === code}
                  onPressed={onChanged && (() => onChanged({ category: 'merchant', code }))}
                  className={styles.reason}
                >
                  {label}
                </ChoiceTile>
              ))}
            </ChoiceTiles>
          </>
        )}
      </>
    )}
  </CorvaneOrderDetailGroup>
);

interface SideTileProps {
  title: string;
  subtitle: string;
  selected: boolean;
  onPressed: (() => void) | undefined;
}

/** A tap on the chosen one changes nothing. */
const SideTile = ({ title, subtitle, selected, onPressed }: SideTileProps) => (
  <ChoiceTile
    selected={selected}
    onPressed={onPressed && (() => !selected && onPressed())}
    className={styles.side}
  >
    <span className={styles.sideText}>
      <span className={styles.sideTitle}>
        {title}
        {selected && <CorvaneIcon icon="success" size={16} />}
      </span>
      <CorvaneText variant="secondary">{subtitle}</CorvaneText>
    </span>
  </ChoiceTile>
);
