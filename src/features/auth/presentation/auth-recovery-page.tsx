import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { authProvider } from '../application/auth-controller.ts';
import styles from './auth-recovery-page.module.css';

/** Offers another try when the stored sign-in could not be restored. */
export function AuthRecoveryPage() {
  const auth = useProviders().notifier(authProvider);
  const isRestoring = useValue(authProvider, (state) => state.status === 'initializing');
  return (
    <main className={styles.page}>
      {isRestoring ? (
        <CorvaneCircularProgress strokeWidth={3} label="正在恢复登录" />
      ) : (
        <CorvaneErrorState
          title="暂时无法恢复登录"
          message="请确认设备已解锁、网络连接正常后重试，无需重新输入账号。"
          actionLabel="重试恢复登录"
          onAction={() => void auth.restoreSession()}
        />
      )}
    </main>
  );
}
