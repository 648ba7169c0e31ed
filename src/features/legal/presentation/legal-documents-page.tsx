import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import type { LegalDocumentType } from '../domain/legal-document-links.ts';
import { openLegalDocument } from '../routes.ts';
import styles from './legal-documents-page.module.css';

/** The agreements, for the settings. */
export function LegalDocumentsPage() {
  const providers = useProviders();
  const route = useRoute();
  const open = (type: LegalDocumentType) => () => void openLegalDocument(route, providers, type);
  return (
    <CorvanePage appBar={<CorvaneAppBar title="协议与隐私" />} className={styles.page}>
      <CorvaneSettingsGroup>
        <CorvaneSettingsRow title="用户协议" icon="document" onTap={open('userAgreement')} />
        <CorvaneSettingsRow title="隐私政策" icon="privacy" tone="gray" onTap={open('privacyPolicy')} />
      </CorvaneSettingsGroup>
    </CorvanePage>
  );
}
