import { openLegalDocument } from '#features/legal/routes.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import styles from './legal-links.module.css';

/** "用户协议 与 隐私政策", within a sentence that asks for agreement to them. */
export function LegalLinks() {
  const navigator = useNavigator();
  const container = useContainer();
  const link = (type: 'userAgreement' | 'privacyPolicy', label: string) => (
    <button
      type="button"
      className={styles.link}
      onClick={() => void openLegalDocument(navigator, container, type)}
    >
      {label}
    </button>
  );
  return (
    <>
      {link('userAgreement', '用户协议')} 与 {link('privacyPolicy', '隐私政策')}
    </>
  );
}
