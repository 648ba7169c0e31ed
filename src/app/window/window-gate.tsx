import { type ReactNode, useSyncExternalStore } from 'react';
import type { Obstacle } from '#platform/support.ts';
import type { WindowLock } from '#platform/window-lock.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { AppSplash } from '../startup/app-splash.tsx';
import styles from './window-gate.module.css';

/** Shows the app in one window at a time; any other window offers to take over. */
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

const obstacles: Record<Obstacle, Pick<WindowNoticeProps, 'title' | 'message'>> = {
  oldBrowser: {
    title: '请先更新系统组件',
    message:
      '当前系统的网页组件版本过低，无法安全保存您的数据。请在应用商店更新 Android System WebView 或浏览器后重新打开。',
  },
  noStorage: {
    title: '无法保存您的数据',
    message: '如果您正在使用无痕窗口，请改用普通窗口。',
  },
  safari: {
    title: '请换一个浏览器',
    message: '澜栖汇暂不支持 Safari。请在电脑上使用 Chrome、Edge 或 Firefox 打开。',
  },
};

export const UnsupportedPage = ({ obstacle }: { obstacle: Obstacle }) => (
  <WindowNotice {...obstacles[obstacle]} />
);

interface WindowNoticeProps {
  title: string;
  message: string;
  /** What the person can do about it. */
  children?: ReactNode;
}

/** Fills the window when the app can't run in it. */
function WindowNotice({ title, message, children }: WindowNoticeProps) {
  return (
    <main className={styles.notice}>
      <CorvaneText as="h1" variant="pageTitle">
        {title}
      </CorvaneText>
      <CorvaneText as="p" className={styles.message}>
        {message}
      </CorvaneText>
      {children}
    </main>
  );
}
