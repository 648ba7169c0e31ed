import { provider } from '#runtime/providers/index.ts';
import { chatUnreadCountProvider, supportUnreadCountProvider } from '#shared/application/feature-slots.ts';
import type { CustomerTab } from '#shared/application/shell-tabs.ts';
import { ComingPage } from './coming-page.tsx';
import { CustomerProfilePage } from './customer-profile-page.tsx';
import { type ShellTab, shownTabs } from './shell-tab.ts';

const unreadCountProvider = provider(
  'customerUnreadCount',
  (ref) => ref.watch(chatUnreadCountProvider) + ref.watch(supportUnreadCountProvider),
);

const tabs: readonly ShellTab<CustomerTab>[] = [
  { id: 'home', label: '首页', icon: 'home', page: <ComingPage title="首页" type="content" /> },
  { id: 'workers', label: '技师', icon: 'merchant', page: <ComingPage title="技师" type="search" /> },
  {
    id: 'discover',
    label: '发现',
    icon: 'discover',
    page: <ComingPage title="发现" type="activity" />,
    feature: 'posts',
  },
  {
    id: 'messages',
    label: '消息',
    icon: 'messages',
    page: <ComingPage title="消息" type="messages" />,
    feature: 'consultation',
    badge: unreadCountProvider,
  },
  { id: 'profile', label: '我的', icon: 'profile', page: <CustomerProfilePage /> },
];

export const customerTabsProvider = provider('customerTabs', (ref) => shownTabs(ref, tabs));
