import type { ReactNode } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneRawDialog } from './corvane-raw-dialog.tsx';
import { DialogTitle } from './dialog-title.tsx';
import styles from './show-corvane-consent-dialog.module.css';

/** Asks for agreement to the terms before signing in. Only a button or the way back closes it. */
export async function showCorvaneConsentDialog(navigator: Navigator, content: ReactNode) {
  const agreed = await navigator.push<boolean>(<ConsentDialog>{content}</ConsentDialog>, {
    kind: 'dialog',
    name: 'consent',
    dismissible: false,
  });
  return agreed ?? false;
}

function ConsentDialog({ children }: { children: ReactNode }) {
  const route = useRoute<boolean>();
  return (
    <CorvaneRawDialog className={styles.dialog}>
      <DialogTitle className={styles.title}>服务条款及隐私协议</DialogTitle>
      <div id={route.textId} className={styles.content}>
        {children}
      </div>
      <CorvaneButton
        size="large"
        expand
        label="同意并登录"
        onPressed={() => route.close(true)}
        testId="consentConfirmButton"
      />
      <CorvaneButton
        type="text"
        label="暂不同意"
        foregroundColor="onSurfaceVariant"
        onPressed={() => route.close(false)}
        testId="consentCancelButton"
        className={styles.cancel}
      />
    </CorvaneRawDialog>
  );
}
