/** What other features draw with, and the hooks that go with it. */
export { AfterSaleApplicationCard } from './presentation/after-sale-application-card.tsx';
export { CustomerAfterSaleApplyPage } from './presentation/customer-after-sale-apply-page.tsx';
export { CustomerAfterSaleDetailPage } from './presentation/customer-after-sale-detail-page.tsx';
export { FeeRow } from './presentation/fee-row.tsx';
export { UnreachableFeeAmounts } from './presentation/unreachable-fee-amounts.tsx';
export { WorkerFeePlanAmounts } from './presentation/worker-fee-plan-amounts.tsx';
export { WorkerWithdrawUnreachableButton } from './presentation/worker-withdraw-buttons.tsx';
