import { useState } from 'react';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { useContainer, useValue } from '#runtime/providers/index.ts';
import { workerRefreshesProvider } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { TabbedShell } from './tabbed-shell.tsx';
import { useRefreshOnResume } from './use-refresh-on-resume.ts';
import { WorkerApplicationPage } from './worker-application-page.tsx';
import styles from './worker-shell.module.css';
import { workerTabsProvider } from './worker-tabs.tsx';

/** What a signed-in technician comes home to: the workspace, or the application for as long as it isn't approved. */
export function WorkerShell() {
  const container = useContainer();
  return useValue(workerProfileProvider).match({
    value: ({ canEnterWorkbench }) => (canEnterWorkbench ? <WorkerWorkspace /> : <WorkerApplicationPage />),
    error: (error) => (
      <CorvanePage>
        <CorvaneFetchErrorState
          error={error}
          title="暂时无法连接服务"
          onRetry={() => container.invalidate(workerProfileProvider)}
        />
      </CorvanePage>
    ),
    loading: () => <WorkerStartupLoading />,
  });
}

function WorkerWorkspace() {
  const container = useContainer();
  const tabs = useValue(workerTabsProvider);
  const [selected, setSelected] = useState<WorkerTab>('workbench');
  useRefreshOnResume(workerRefreshesProvider);
  const openTab = (tab: WorkerTab) => {
    for (const { tabs } of container.read(workerRefreshesProvider)) tabs?.[tab]?.();
    setSelected(tab);
  };
  return <TabbedShell tabs={tabs} selected={selected} onSelected={openTab} />;
}

function WorkerStartupLoading() {
  return (
    <CorvanePage className={styles.loading}>
      <CorvaneCircularProgress size={30} strokeWidth={2.5} label="正在加载技师资料" />
      <CorvaneText>正在加载技师资料…</CorvaneText>
    </CorvanePage>
  );
}
