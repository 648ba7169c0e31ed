import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import styles from './corvane-workbench-income.module.css';

/** What a technician earned, as the workbench shows it. */
export const CorvaneWorkbenchIncome = ({ amountCents }: { amountCents: number }) => (
  <CorvanePriceText amountCents={amountCents} size="summary" className={styles.income} />
);
