import { notifier } from '#runtime/providers/index.ts';
import { workerRefreshesProvider } from './feature-slots.ts';
import { ShellTabController } from './shell-tab-controller.ts';
import type { WorkerTab } from './shell-tabs.ts';

/** The technician's selected tab, for as long as their shell shows. */
export const workerShellTabProvider = notifier(
  'workerShellTab',
  () => new ShellTabController<WorkerTab>('workbench', workerRefreshesProvider),
);
