import { useContainer, useValue } from '#runtime/providers/index.ts';
import { customerShellTabProvider } from '#shared/application/customer-shell-tab-controller.ts';
import { customerRefreshesProvider } from '#shared/application/feature-slots.ts';
import { customerTabsProvider } from './customer-tabs.tsx';
import { TabbedShell } from './tabbed-shell.tsx';
import { useRefreshOnResume } from './use-refresh-on-resume.ts';

/** What a signed-in customer comes home to. */
export function CustomerShell() {
  const controller = useContainer().notifier(customerShellTabProvider);
  const tabs = useValue(customerTabsProvider);
  const selected = useValue(customerShellTabProvider);
  useRefreshOnResume(customerRefreshesProvider);
  return <TabbedShell tabs={tabs} selected={selected} onSelected={(tab) => controller.openTab(tab)} />;
}
