/** What other features draw with, and the hooks that go with it. */
export { CustomerAfterSaleApplyPage } from './presentation/customer-after-sale-apply-page.tsx';
export { CustomerAfterSaleDetailPage } from './presentation/customer-after-sale-detail-page.tsx';
export { FeeRow } from './presentation/fee-row.tsx';
export { WorkerFeePlanAmounts } from './presentation/worker-fee-plan-amounts.tsx';
export { WorkerWithdrawUnreachableButton } from './presentation/worker-withdraw-buttons.tsx';
