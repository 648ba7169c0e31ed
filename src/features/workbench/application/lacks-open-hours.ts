import { workerScheduleProvider } from '#features/schedule/providers.ts';
import { workerServiceAreaProvider } from '#features/service-area/providers.ts';
import { provider } from '#runtime/providers/index.ts';

/** Whether a technician takes orders, and customers find no time to book all the same: that is how everybody begins. */
export const lacksOpenHoursProvider = provider('lacksOpenHours', (ref) => {
  const isAvailable = ref.watch(workerServiceAreaProvider, ({ value }) => value?.workStatus === 'AVAILABLE');
  if (!isAvailable) return false;
  const days = ref.watch(workerScheduleProvider, ({ value }) => value?.days);
  return days?.every(({ intervals }) => intervals.length === 0) ?? false;
});
