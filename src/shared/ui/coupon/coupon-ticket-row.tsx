import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { FitWidth } from '../text/fit-width.tsx';
import { CorvaneCouponTicket } from './corvane-coupon-ticket.tsx';
import styles from './coupon-ticket-row.module.css';

interface CouponTicketRowProps {
  active: boolean;
  /** What the coupon is worth. */
  face: ReactNode;
  /** What is said about it. */
  children: ReactNode;
}

/** A coupon's ticket and, beside it, what is said about it. */
export const CouponTicketRow = ({ active, face, children }: CouponTicketRowProps) => (
  <div className={clsx(styles.row, active && styles.active)}>
    <div className={styles.ticket}>
      <CorvaneCouponTicket active={active}>
        <div className={styles.face}>
          <FitWidth align="center">{face}</FitWidth>
        </div>
      </CorvaneCouponTicket>
    </div>
    <div className={styles.line} />
    <div className={styles.body}>{children}</div>
  </div>
);
