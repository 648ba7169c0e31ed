import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import { command } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';

/** Every service of the platform, and whether the technician offers it and may do so. */
export const workerServiceItemsProvider = answeredRecord('workerServiceItems', (ref) =>
  ref.watch(workerScheduleRepositoryProvider).getServiceItems(),
);

export const saveServiceItems = command('saveServiceItems', {
  by: () => '',
  find: 'again',
  send: (ref, ids: readonly string[]) => ref.read(workerScheduleRepositoryProvider).updateServiceItems(ids),
  renew: (ref, _, answer) => showAnswer(ref, workerServiceItemsProvider, answer),
});
