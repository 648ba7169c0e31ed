import { WindowNotice } from './window-notice.tsx';

export function UnsupportedPage() {
  return (
    <WindowNotice
      title="请先更新系统组件"
      message="当前系统的网页组件版本过低，无法安全保存您的数据。请在应用商店更新 Android System WebView 或浏览器后重新打开。"
    />
  );
}
