import { clsx } from 'clsx';
import { openLegalDocument } from '#features/legal/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { Notifier, notifier, useKept, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneTextLink } from '#shared/ui/buttons/corvane-text-link.tsx';
import { showCorvaneConsentDialog } from '#shared/ui/dialogs/show-corvane-consent-dialog.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import styles from './auth-agreement.module.css';

class LoginAgreement extends Notifier<boolean> {
  override build() {
    return false;
  }
}

/** Never stored: it is shared by the login page and the pages above it, and ends with them. */
const loginAgreementProvider = notifier('loginAgreement', () => new LoginAgreement());

/**
 * Returns the check that every way to sign in makes first: whether the person has agreed to the documents. Who
 * hasn't is asked.
 */
export function useAgreementCheck() {
  const providers = useProviders();
  const route = useRoute();
  // Keeps the agreement where its row isn't shown, too.
  useKept(loginAgreementProvider);
  return async () => {
    if (providers.read(loginAgreementProvider)) return true;
    const question = (
      <>
        为了更好地保障你的合法权益，请阅读并同意 <LegalLinks />。
      </>
    );
    const agreed = await showCorvaneConsentDialog(route, question);
    if (agreed) providers.notifier(loginAgreementProvider).state = true;
    return agreed;
  };
}

/** The row under every sign-in form in which the person agrees to the documents. */
export function AuthAgreementControl({ className }: { className?: string | undefined }) {
  const agreement = useProviders().notifier(loginAgreementProvider);
  const accepted = useValue(loginAgreementProvider);
  return (
    // A tap on one of the links inside opens its document and leaves the tick alone, as labels do.
    <label className={clsx(styles.row, className)} data-testid="agreementCheckbox">
      <input
        type="checkbox"
        className={styles.checkbox}
        checked={accepted}
        onChange={(event) => {
          agreement.state = event.currentTarget.checked;
        }}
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

function LegalLinks() {
  const route = useRoute();
  const providers = useProviders();
  const link = (type: 'userAgreement' | 'privacyPolicy', label: string) => (
    <CorvaneTextLink
      label={label}
      onPressed={() => void openLegalDocument(route, providers, type)}
      className={styles.link}
    />
  );
  return (
    <>
      {link('userAgreement', '用户协议')} 与 {link('privacyPolicy', '隐私政策')}
    </>
  );
}
