/*
 * Asks for consent to the privacy policy in a dialog with one button to refuse and one to agree.
 * Both buttons call the consent notifier, whose busy flag and error text come back through the
 * watched value and redraw the dialog. While an answer is being handled, refusing and both
 * document links lose their handlers and the agree button shows that it is loading.
 */
import { openLegalDocument } from '#features/legal/routes.ts';
import { useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneTextLink } from '#shared/ui/buttons/corvane-text-link.tsx';
import { CorvaneAlertDialog } from '#shared/ui/dialogs/corvane-alert-dialog.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { privacyConsentProvider } from './privacy-consent-controller.ts';
import styles from './privacy-consent-dialog.module.css';

export function PrivacyConsentDialog() {
  const consent = useProviders().notifier(privacyConsentProvider);
  const { busy, errorText } = useValue(privacyConsentProvider);
  // The guard returns false in every state, so going back is no third answer beside the two
  // buttons.
  useBackGuard(() => false);
  return (
    <CorvaneAlertDialog
      title="隐私政策"
      testId="privacyConsent"
      errorText={errorText}
      actions={
        <>
          <CorvaneButton
            type="outlined"
            label="拒绝"
            onPressed={busy ? undefined : () => consent.decline()}
          />
          <CorvaneButton label="同意" loading={busy} onPressed={() => consent.accept()} />
        </>
      }
    >
      <PrivacyNotice disabled={busy} />
    </CorvaneAlertDialog>
  );
}

function PrivacyNotice({ disabled }: { disabled: boolean }) {
  const route = useRoute();
  const providers = useProviders();
  // A plain function rather than a component: it is called inside the sentence below and takes the
  // route, the providers and the disabled flag from here.
  const link = (type: 'userAgreement' | 'privacyPolicy', label: string) => (
    <CorvaneTextLink
      label={label}
      onPressed={disabled ? undefined : () => void openLegalDocument(route, providers, type)}
    />
  );
  return (
    <>
      <p>
        欢迎使用澜栖汇！我们重视您的个人信息和隐私保护。使用前，请阅读{link('userAgreement', '《用户协议》')}
        和<span className={styles.unbroken}>{link('privacyPolicy', '《隐私政策》')}，</span>
        了解信息处理规则和您的权利。
      </p>
      <CorvaneText as="p" variant="caption" className={styles.details}>
        我们将按您同意的条款提供服务，位置、相机、麦克风等权限会在使用时另行申请。点击“同意”开始使用，点击“拒绝”退出应用。
      </CorvaneText>
    </>
  );
}
