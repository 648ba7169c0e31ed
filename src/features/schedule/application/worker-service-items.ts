/*
 * Loads the services a technician can offer and saves changes to that choice. A save reads the
 * items afresh, lays the touched ones over them and sends the complete list of offered ids. The
 * answer then goes straight into the provider, with no further read.
 */
import { workerScheduleRepositoryProvider } from '#api/endpoints.ts';
import type { WorkerServiceItemOptionDto } from '#api/worker-schedule-models.ts';
import { command } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import { savedNow } from '#shared/application/touched.ts';

/** Every service of the platform, and whether the technician offers it and may do so. */
export const workerServiceItemsProvider = answeredRecord('workerServiceItems', (ref) =>
  ref.watch(workerScheduleRepositoryProvider).getServiceItems(),
);

/** By the id of each service. */
type OfferedServices = Readonly<Partial<Record<string, boolean>>>;

/**
 * Keeps unselected services as false, so they can be told from ids that aren't in the list.
 */
export const offeredIn = (items: readonly WorkerServiceItemOptionDto[]): OfferedServices =>
  Object.fromEntries(items.map(({ id, selected }) => [id, selected]));

export const saveServiceItems = command('saveServiceItems', {
  find: 'again',
  tellsElsewhere: '服务项目可能未保存，请返回查看',
  async send(ref, touched: OfferedServices) {
    const schedules = ref.read(workerScheduleRepositoryProvider);
    // Touched values come last and win. With a on and b off as saved, touching b on sends a and b;
    // touching a off as well sends b alone. Untouched services keep the state just read.
    const offered = { ...offeredIn(await savedNow(() => schedules.getServiceItems())), ...touched };
    return schedules.updateServiceItems(Object.keys(offered).filter((id) => offered[id]));
  },
  renew: (ref, _, answer) => showAnswer(ref, workerServiceItemsProvider, answer),
});
