/*
 * Loads the technician's service area and offers two commands that change it, one for the work
 * status and one for the place and radius. Both hand the backend's answer to the same provider, so
 * pages that watch it follow. Saving the area can also reload the commercial policy, whose free
 * distance depends on the radius.
 */
import { workerServiceAreaRepositoryProvider } from '#api/endpoints.ts';
import type { ServiceAreaDraft } from '#api/worker-service-area-api.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import { command, type Ref } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import type { ShellRefreshes } from '#shared/application/feature-slots.ts';
import type { WorkerTab } from '#shared/application/shell-tabs.ts';
import { savedNow } from '#shared/application/touched.ts';
import { areaWith } from '../domain/travel-rules.ts';
import { workerCommercialPolicyProvider } from './commercial-policy.ts';

/** Where the signed-in technician takes orders, and whether they do at the moment. */
export const workerServiceAreaProvider = answeredRecord('workerServiceArea', (ref) =>
  ref.watch(workerServiceAreaRepositoryProvider).get(),
);

/** Technicians may have gone to rest on another device, and would wait here for orders that never come. */
export function keepWorkerServiceAreaFresh(ref: Ref): ShellRefreshes<WorkerTab> {
  // Used both when the app resumes and when the workbench tab is shown.
  const renew = () => ref.invalidate(workerServiceAreaProvider);
  return { resume: renew, tabs: { workbench: renew } };
}

/** Takes orders, or rests. */
export const switchWorkStatus = command('switchWorkStatus', {
  find: 'again',
  tellsElsewhere: '接单状态可能未更新，请返回工作台查看',
  send: (ref, status: 'AVAILABLE' | 'OFFLINE') =>
    ref.read(workerServiceAreaRepositoryProvider).updateWorkStatus(status),
  renew: (ref, _, answer) => showAnswer(ref, workerServiceAreaProvider, answer),
  pending: (area: WorkerServiceAreaModel, workStatus) => ({ ...area, workStatus }),
});

export const saveServiceArea = command('saveServiceArea', {
  find: 'again',
  tellsElsewhere: '服务范围可能未保存，请返回查看',
  async send(ref, touched: Partial<ServiceAreaDraft>) {
    const areas = ref.read(workerServiceAreaRepositoryProvider);
    // Touched fields are completed from the stored area, because the backend takes the whole area.
    // Without coordinates in either, areaWith throws and nothing is saved.
    return areas.save(areaWith(touched, await savedNow(() => areas.get())));
  },
  async renew(ref, _, answer) {
    // Looked up only if something already uses the policy, so that saving an area doesn't load it
    // just for this comparison.
    const policy = ref.exists(workerCommercialPolicyProvider)
      ? ref.read(workerCommercialPolicyProvider).value
      : undefined;
    await showAnswer(ref, workerServiceAreaProvider, answer);
    // Nobody travels free beyond the radius: the backend has shortened that, too.
    const radiusMeters = answer?.radiusMeters ?? Number.POSITIVE_INFINITY;
    // With free travel on up to 5000 metres, a new radius of 3000 leads to a reload, while 5000 or
    // more doesn't. Without an answer the radius counts as infinite and nothing is reloaded.
    const isShortened = policy?.freeTravelEnabled && radiusMeters < policy.freeTravelDistanceMeters;
    if (isShortened) await ref.refresh(workerCommercialPolicyProvider);
  },
  pending: (area: WorkerServiceAreaModel, touched) => ({ ...area, ...touched }),
});
