export { CouponSummary } from './presentation/coupon-summary.tsx';
