import { type ReactNode, useSyncExternalStore } from 'react';
import type { WindowLock } from '#platform/window-lock.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { AppSplash } from '../startup/app-splash.tsx';
import { WindowNotice } from './window-notice.tsx';

/** Shows the application in one window at a time; any other says so and offers to take over. */
export function WindowGate({ lock, children }: { lock: WindowLock; children: ReactNode }) {
  const state = useSyncExternalStore(lock.listen, () => lock.state);
  if (state === 'waiting') return <AppSplash />;
  if (state === 'held') return children;
  return (
    <WindowNotice
      title="澜栖汇已在另一个窗口打开"
      message="为了保护您的账号和订单，同一时间只能在一个窗口中使用。"
    >
      <CorvaneButton label="在此窗口继续" onPressed={lock.takeOver} />
    </WindowNotice>
  );
}
