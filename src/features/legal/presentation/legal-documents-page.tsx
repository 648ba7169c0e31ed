import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import { CorvaneSettingsPage } from '#shared/ui/cells/corvane-settings-page.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import type { LegalDocumentType } from '../domain/legal-document-links.ts';

/** The agreements, for the settings. */
export function LegalDocumentsPage({ onOpen }: { onOpen: (type: LegalDocumentType) => void }) {
  return (
    <CorvaneSettingsPage title="协议与隐私">
      <CorvaneSettingsGroup>
        <CorvaneSettingsRow title="用户协议" icon="document" onTap={() => onOpen('userAgreement')} />
        <CorvaneSettingsRow
          title="隐私政策"
          icon="privacy"
          tone="gray"
          onTap={() => onOpen('privacyPolicy')}
        />
      </CorvaneSettingsGroup>
    </CorvaneSettingsPage>
  );
}
