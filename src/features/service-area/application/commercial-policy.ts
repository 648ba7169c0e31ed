/*
 * Loads the technician's travel terms and saves changes to them. A save lays the touched fields
 * over the stored terms, sends the result and hands the answer to the provider that pages read.
 */
import { workerCommercialPolicyRepositoryProvider } from '#api/endpoints.ts';
import type { TravelPolicy } from '#api/worker-commercial-policy-api.ts';
import type { WorkerCommercialPolicyModel } from '#api/worker-commercial-policy-models.ts';
import { command } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import { savedNow } from '#shared/application/touched.ts';

/** How the signed-in technician travels, and how far without a fare. */
export const workerCommercialPolicyProvider = answeredRecord('workerCommercialPolicy', (ref) =>
  ref.watch(workerCommercialPolicyRepositoryProvider).get(),
);

export const saveTravelPolicy = command('saveTravelPolicy', {
  find: 'again',
  tellsElsewhere: '出行设置可能未保存，请返回查看',
  async send(ref, touched: Partial<TravelPolicy>) {
    const policies = ref.read(workerCommercialPolicyRepositoryProvider);
    // The later spread wins: with a stored distance of 3000 and a touched one of 5000, 5000 is
    // sent and the untouched fields go along as stored.
    return policies.updateTravel({ ...(await savedNow(() => policies.get())), ...touched });
  },
  renew: (ref, _, answer) => showAnswer(ref, workerCommercialPolicyProvider, answer),
  pending: (policy: WorkerCommercialPolicyModel, touched) => ({ ...policy, ...touched }),
});
