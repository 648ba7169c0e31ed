import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import styles from './corvane-payment-sheet.module.css';

/** What is to be paid, large under the sheet's header. */
export const CorvanePaymentSheetAmount = ({ amountCents }: { amountCents: number }) => (
  <CorvanePriceText amountCents={amountCents} size="checkout" className={styles.amount} />
);
