import { customerPostFeedPage } from '#features/content/routes.ts';
import { customerHomePage } from '#features/home/routes.ts';
import { chatUnreadCountProvider } from '#features/messages/providers.ts';
import { customerMessagesPage } from '#features/messages/routes.ts';
import { customerProfilePage } from '#features/my-page/routes.ts';
import { supportUnreadCountProvider } from '#features/support-chat/providers.ts';
import { customerWorkersPage } from '#features/workers/routes.ts';
import { provider, useProviders, useValue } from '#runtime/providers/index.ts';
import { customerRefreshesProvider } from '#shared/application/feature-slots.ts';
import { type CustomerTab, customerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { type ShellTab, shownTabs, TabbedShell, useRefreshOnResume } from './tabbed-shell.tsx';

const unreadCountProvider = provider(
  'customerUnreadCount',
  (ref) => ref.watch(chatUnreadCountProvider) + ref.watch(supportUnreadCountProvider),
);

const tabs: readonly ShellTab<CustomerTab>[] = [
  { id: 'home', label: '首页', icon: 'home', page: customerHomePage() },
  { id: 'workers', label: '技师', icon: 'merchant', page: customerWorkersPage() },
  {
    id: 'discover',
    label: '发现',
    icon: 'discover',
    page: customerPostFeedPage(),
    feature: 'posts',
  },
  {
    id: 'messages',
    label: '消息',
    icon: 'messages',
    page: customerMessagesPage(),
    feature: 'consultation',
    badge: unreadCountProvider,
  },
  { id: 'profile', label: '我的', icon: 'profile', page: customerProfilePage() },
];

const customerTabsProvider = provider('customerTabs', (ref) => shownTabs(ref, tabs));

/** The first screen of a signed-in customer. */
export function CustomerShell() {
  const controller = useProviders().notifier(customerShellTabProvider);
  const tabs = useValue(customerTabsProvider);
  const selected = useValue(customerShellTabProvider);
  useRefreshOnResume(customerRefreshesProvider);
  return <TabbedShell tabs={tabs} selected={selected} onSelected={(tab) => controller.openTab(tab)} />;
}
