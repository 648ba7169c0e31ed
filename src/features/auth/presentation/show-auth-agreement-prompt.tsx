import type { Navigator } from '#runtime/navigation/index.ts';
import { showCorvaneConsentDialog } from '#shared/ui/dialogs/show-corvane-consent-dialog.tsx';
import { LegalLinks } from './legal-links.tsx';

/** Asks for agreement to the documents when a sign-in begins without it. Only "同意并登录" gives true. */
export const showAuthAgreementPrompt = (navigator: Navigator) =>
  showCorvaneConsentDialog(
    navigator,
    <>
      为了更好地保障你的合法权益，请阅读并同意 <LegalLinks />。
    </>,
  );
