import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import styles from './corvane-coupon-ticket.module.css';

interface CorvaneCouponTicketProps {
  /** Whether the coupon can be used; if not, the ticket is grey. */
  active: boolean;
  /** What the coupon is worth. */
  children: ReactNode;
}

/** The torn-off ticket that shows a coupon's worth. It is as large as the room that it gets. */
export const CorvaneCouponTicket = ({ active, children }: CorvaneCouponTicketProps) => (
  <div className={clsx(styles.ticket, active && styles.active)}>{children}</div>
);
