import { asyncProvider, command } from '#runtime/providers/index.ts';
import { workerScheduleRepositoryProvider } from '../domain/worker-schedule-repository.ts';

/** Every service of the platform, and whether the technician offers it and may do so. */
export const workerServiceItemsProvider = asyncProvider('workerServiceItems', (ref) =>
  ref.watch(workerScheduleRepositoryProvider).getServiceItems(),
);

export const saveServiceItems = command('saveServiceItems', {
  by: () => '',
  find: 'again',
  send: (ref, ids: readonly string[]) => ref.read(workerScheduleRepositoryProvider).updateServiceItems(ids),
  renew: (ref) => ref.refresh(workerServiceItemsProvider),
});
