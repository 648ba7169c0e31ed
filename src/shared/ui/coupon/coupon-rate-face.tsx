import { couponRateNumber } from '#shared/format/money.ts';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './coupon-rate-face.module.css';

interface CouponRateFaceProps {
  rateBasisPoints: number;
  color: Color;
}

/** The worth of a coupon that leaves a part of the price to pay: 8.5折. */
export const CouponRateFace = ({ rateBasisPoints, color }: CouponRateFaceProps) => (
  <span className={styles.face} style={{ color: cssColor(color) }}>
    <span className={styles.number}>{couponRateNumber(rateBasisPoints)}</span>折
  </span>
);
