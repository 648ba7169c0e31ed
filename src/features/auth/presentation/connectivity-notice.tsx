import { useContainer, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { loginMethodsProvider } from '../application/login-methods-controller.ts';
import styles from './connectivity-notice.module.css';

/** Says that the backend couldn't be asked for the ways to sign in, for as long as that is so. */
export function ConnectivityNotice() {
  const loginMethods = useContainer().notifier(loginMethodsProvider);
  const hasFailed = useValue(loginMethodsProvider, (state) => state.failed);
  if (!hasFailed) return null;
  return (
    <div className={styles.notice} role="status">
      <p>暂时无法连接网络，请检查网络及 App 联网权限。</p>
      <CorvaneButton type="text" label="重新加载" onPressed={() => void loginMethods.load()} />
    </div>
  );
}
