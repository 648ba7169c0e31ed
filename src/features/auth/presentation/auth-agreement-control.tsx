import { clsx } from 'clsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import styles from './auth-agreement-control.module.css';
import { LegalLinks } from './legal-links.tsx';
import { useAgreement } from './use-agreement.ts';

/** The row under every sign-in form in which the person agrees to the documents. */
export function AuthAgreementControl({ className }: { className?: string | undefined }) {
  const { accepted, setAccepted } = useAgreement();
  return (
    // A tap on one of the links inside opens its document and leaves the tick alone, as labels do.
    <label className={clsx(styles.row, className)} data-testid="agreementCheckbox">
      <input
        type="checkbox"
        className={styles.checkbox}
        checked={accepted}
        onChange={(event) => setAccepted(event.currentTarget.checked)}
        aria-label="同意用户协议与隐私政策"
      />
      <span>
        <span className={styles.indicator}>
          <CorvaneSelectionIndicator selected={accepted} size={20} />
        </span>
        我已阅读并同意 <LegalLinks />
      </span>
    </label>
  );
}
