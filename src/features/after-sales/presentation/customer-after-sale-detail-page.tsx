/*
 * Shows one after-sale to the customer and keeps it current through a controller that belongs to
 * this page. The controller's state feeds the cards and the action bar, and the bar gets the
 * provider itself so that its actions reach the same controller. The page also listens for
 * completed refunds and announces them.
 */
import { useState } from 'react';
import type { CustomerOrderAfterSaleModel } from '#api/customer-after-sales-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { customerOrderCacheProvider } from '#features/orders/providers.ts';
import { notifier, useListen, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import styles from '#shared/ui/orders/order-page.module.css';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { CustomerAfterSaleDetailController } from '../application/customer-after-sale-detail-controller.ts';
import { customerAfterSaleReasonLabel } from '../domain/after-sale-reason-label.ts';
import { isUnreachableFeeCase } from '../domain/unreachable-fee-presentation.ts';
import { AfterSaleApplicationCard } from './after-sale-application-card.tsx';
import { AfterSaleHeroCard } from './after-sale-hero-card.tsx';
import { CustomerAfterSaleActions } from './customer-after-sale-actions.tsx';

interface CustomerAfterSaleDetailPageProps {
  afterSaleId: string;
  /** What is known of it already. */
  initial?: CustomerOrderAfterSaleModel | undefined;
}

/** One after-sale: how it stands, what it brings, and what the customer can do. */
export function CustomerAfterSaleDetailPage({ afterSaleId, initial }: CustomerAfterSaleDetailPageProps) {
  const providers = useProviders();
  // Kept in state so that the page holds on to one provider. Creating it on each render would give
  // a new controller every time and lose what was loaded. The initializer doesn't run again, so
  // later values of `afterSaleId` and `initial` have no effect on a mounted page.
  const [detailProvider] = useState(() => {
    // The scope is read once, at opening, and stays with the controller; without a cache it is
    // undefined.
    const opened = { id: afterSaleId, initial, scope: providers.read(customerOrderCacheProvider)?.scope };
    return notifier('customerAfterSaleDetail', () => new CustomerAfterSaleDetailController(opened));
  });
  const { item, error, loading } = useValue(detailProvider);
  // Compares a counter instead of a status, so only an increase is announced: going from 0 to 1
  // shows the message, a reload that leaves it at 1 doesn't. Without an earlier state there is
  // nothing to compare, so a refund completed before opening stays silent.
  useListen(detailProvider, (now, before) => {
    if (before && now.refundsCompleted > before.refundsCompleted) {
      CorvaneToast.success('退款成功，款项已按原支付路径退回');
    }
  });
  // Returns the controller's result, so pull-to-refresh can follow the reload; the retry button
  // discards it.
  const reload = () => providers.notifier(detailProvider).reload();

  // Until the item is known the ordinary title is used, and it may change once the item arrives.
  const isFee = item !== undefined && isUnreachableFeeCase(item);
  // The item is tested before `loading` and `error`, so known content stays visible during a
  // reload or after a failed one. The full-page states are for having nothing to show.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={isFee ? '违约扣费详情' : '售后详情'} />}
      backgroundColor={CorvaneRefundDesign.background}
      scrollsInside
      bottomBar={item && <CustomerAfterSaleActions item={item} detailProvider={detailProvider} />}
    >
      {item ? (
        <CorvaneRefresh onRefresh={reload} className={styles.sections}>
          <AfterSaleHeroCard item={item} />
          <AfterSaleApplicationCard afterSale={item} reason={customerAfterSaleReasonLabel(item.reasonCode)} />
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
