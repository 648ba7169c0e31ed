import { workerOrdersPage } from '#features/orders/routes.ts';
import { workerHomePage } from '#features/worker-home/routes.ts';
import { provider } from '#runtime/providers/index.ts';
import {
  chatUnreadCountProvider,
  workerOrderAttentionCountProvider,
} from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';
import { type ShellTab, shownTabs } from './shell-tab.ts';
import { WorkerProfilePage } from './worker-profile-page.tsx';

const tabs: readonly ShellTab<WorkerTab>[] = [
  { id: 'workbench', label: '工作台', icon: 'workbench', page: workerHomePage() },
  {
    id: 'orders',
    label: '订单',
    icon: 'orders',
    page: workerOrdersPage(),
    badge: workerOrderAttentionCountProvider,
  },
  {
    id: 'messages',
    label: '消息',
    icon: 'messages',
    page: comingPage('消息'),
    feature: 'consultation',
    badge: chatUnreadCountProvider,
  },
  { id: 'profile', label: '我的', icon: 'profile', page: <WorkerProfilePage /> },
];

export const workerTabsProvider = provider('workerTabs', (ref) => shownTabs(ref, tabs));
