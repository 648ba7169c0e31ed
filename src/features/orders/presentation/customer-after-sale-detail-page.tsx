/*
 * Shows one after-sale to its customer, with the application data and a bar of actions. A
 * controller made for the mounted page supplies the item, the loading flag and the error, and the
 * refresh, the retry and the action bar all work on its one provider. The page also listens to
 * that provider, to announce a refund that completes while it is open.
 */
import { useState } from 'react';
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { customerAfterSaleReasonLabel } from '#features/after-sales/domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase } from '#features/after-sales/domain/unreachable-fee-presentation.ts';
import { notifier, useContainer, useListen, useValue } from '#runtime/providers/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CustomerAfterSaleDetailController } from '../application/customer-after-sale-detail-controller.ts';
import { customerOrderCacheProvider } from '../data/order-cache.ts';
import { AfterSaleHeroCard } from './after-sale-hero-card.tsx';
import { CustomerAfterSaleActions } from './customer-after-sale-actions.tsx';
import styles from './order-page.module.css';

interface CustomerAfterSaleDetailPageProps {
  afterSaleId: string;
  /** What is known of it already. */
  initial?: CustomerOrderAfterSaleModel | undefined;
}

/** One after-sale: how it stands, what it brings, and what the customer can do. */
export function CustomerAfterSaleDetailPage({ afterSaleId, initial }: CustomerAfterSaleDetailPageProps) {
  const container = useContainer();
  // The state keeps the provider of the first render; making a new one on each render would lose
  // what was loaded. For another `afterSaleId` the page has to be mounted anew.
  const [detailProvider] = useState(() => {
    // The scope is read once and not watched, so the controller keeps the one found when the page
    // opened.
    const opened = { id: afterSaleId, initial, scope: container.read(customerOrderCacheProvider)?.scope };
    return notifier('customerAfterSaleDetail', () => new CustomerAfterSaleDetailController(opened));
  });
  const { item, error, loading } = useValue(detailProvider);
  useListen(detailProvider, (now, before) => {
    // Only a rise counts: going from 0 to 1 shows the toast, while a first value without a
    // `before` stays silent even if refunds are complete already.
    if (before && now.refundsCompleted > before.refundsCompleted) {
      CorvaneToast.success('退款成功，款项已按原支付路径退回');
    }
  });
  const reload = () => container.notifier(detailProvider).reload();

  // While there is no item, the title is the general one.
  const isFee = item !== undefined && isUnreachableFeeCase(item);
  // An item wins over loading and error, so its details stay on screen during a reload. The error
  // state needs both no item and no loading, and has a general error ready in case none was
  // stored.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={isFee ? '违约扣费详情' : '售后详情'} />}
      backgroundColor={CorvaneRefundDesign.background}
      className={styles.page}
      bottomBar={item && <CustomerAfterSaleActions item={item} detailProvider={detailProvider} />}
    >
      {item ? (
        <CorvaneRefresh onRefresh={reload} className={styles.sections}>
          <AfterSaleHeroCard item={item} />
          <ApplicationDetailsCard item={item} />
        </CorvaneRefresh>
      ) : loading ? (
        <CorvaneProgress />
      ) : (
        <CorvaneFetchErrorState
          title="售后详情加载失败"
          error={error ?? new StateError('加载失败')}
          onRetry={() => void reload()}
        />
      )}
    </CorvanePage>
  );
}

/**
 * Any other initiator is shown as the customer, 客人.
 */
const initiators: Readonly<Record<string, string>> = { WORKER: '技师', ADMIN: '平台' };

function ApplicationDetailsCard({ item }: { item: CustomerOrderAfterSaleModel }) {
  const { id } = item;
  // From 13 characters on the number is shortened: 1234567890123 shows as 12345...0123, but a tap
  // copies it whole. A reason text of nothing but blanks is empty after trimming, so `||` turns it
  // into 未填写 where `??` would not.
  return (
    <CorvaneOrderDetailGroup title="申请信息">
      <CorvaneOrderDetailRow label="发起方" value={initiators[item.initiatorType] ?? '客人'} />
      <CorvaneOrderDetailRow label="售后原因" value={customerAfterSaleReasonLabel(item.reasonCode)} />
      <CorvaneOrderDetailRow label="申请说明" value={item.reasonText?.trim() || '未填写'} />
      <CorvaneOrderDetailRow label="申请时间" value={dateTimeText(item.createdAt)} />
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
