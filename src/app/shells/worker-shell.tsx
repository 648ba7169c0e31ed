import { useModeSwitch } from '#features/app-mode/views.ts';
import { chatUnreadCountProvider } from '#features/messages/providers.ts';
import { workerMessagesPage } from '#features/messages/routes.ts';
import { workerProfilePage } from '#features/my-page/routes.ts';
import { workerApplicationPage } from '#features/onboarding/routes.ts';
import { openWorkerOrders, workerOrdersPage } from '#features/order-pages/routes.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { workerOrderAttentionCountProvider } from '#features/workbench/providers.ts';
import { workerHomePage } from '#features/workbench/routes.ts';
import { InnerRoute, useRoute } from '#runtime/navigation/index.ts';
import { provider, useProviders, useValue } from '#runtime/providers/index.ts';
import { workerRefreshesProvider } from '#shared/application/feature-slots.ts';
import { type WorkerTab, workerShellTabProvider } from '#shared/application/shell-tabs.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type ShellTab, shownTabs, TabbedShell, useRefreshOnResume } from './tabbed-shell.tsx';
import styles from './worker-shell.module.css';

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
    page: workerMessagesPage(),
    feature: 'consultation',
    badge: chatUnreadCountProvider,
  },
  { id: 'profile', label: '我的', icon: 'profile', page: workerProfilePage() },
];

const workerTabsProvider = provider('workerTabs', (ref) => shownTabs(ref, tabs));

/** The first screen of a signed-in technician: the workspace, or the application until it is approved. */
export const WorkerShell = () =>
  useValue(workerProfileProvider).match({
    value: ({ canEnterWorkbench }) =>
      canEnterWorkbench ? <WorkerWorkspace /> : <InnerRoute>{workerApplicationPage()}</InnerRoute>,
    error: (error) => <WorkerStartupFailure error={error} />,
    loading: () => <WorkerStartupLoading />,
  });

function WorkerWorkspace() {
  const providers = useProviders();
  const tabs = useValue(workerTabsProvider);
  const selected = useValue(workerShellTabProvider);
  useRefreshOnResume(workerRefreshesProvider);
  return (
    <TabbedShell
      tabs={tabs}
      selected={selected}
      onSelected={(tab) => providers.notifier(workerShellTabProvider).openTab(tab)}
    />
  );
}

/** Customers' services may work all the same. */
function WorkerStartupFailure({ error }: { error: unknown }) {
  const providers = useProviders();
  const route = useRoute();
  const { enterCustomerMode, isSwitching } = useModeSwitch();
  return (
    <CorvanePage
      bottomBar={
        <div className={styles.otherWay}>
          {/* The device knows them without a network, with the way there. */}
          <CorvaneButton type="text" label="查看订单" onPressed={() => void openWorkerOrders(route, 'all')} />
          <CorvaneButton
            type="text"
            label="切换用户模式"
            loading={isSwitching}
            onPressed={() => void enterCustomerMode()}
          />
        </div>
      }
    >
      <CorvaneFetchErrorState
        error={error}
        title="暂时无法连接服务"
        onRetry={() => providers.reset(workerProfileProvider)}
      />
    </CorvanePage>
  );
}

function WorkerStartupLoading() {
  return (
    <CorvanePage className={styles.loading}>
      <CorvaneCircularProgress size={30} strokeWidth={2.5} label="正在加载技师资料" />
      <CorvaneText>正在加载技师资料…</CorvaneText>
    </CorvanePage>
  );
}
