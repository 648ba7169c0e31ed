import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneSheetCloseButton } from '#shared/ui/buttons/corvane-sheet-close-button.tsx';
import styles from './corvane-payment-sheet.module.css';

/** The head of a sheet that asks how to pay. Its cross closes the sheet without an answer. */
export function CorvanePaymentSheetHeader() {
  const route = useRoute();
  return (
    <header className={styles.header}>
      <span className={styles.handle} />
      <h2 className={styles.title}>支付金额</h2>
      <span className={styles.close}>
        <CorvaneSheetCloseButton onPressed={() => route.close()} testId="closePaymentMethodSheet" />
      </span>
    </header>
  );
}
