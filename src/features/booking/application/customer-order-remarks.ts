import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { command } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';

/** What the customer has asked of technicians before. */
export const customerOrderRemarksProvider = answeredRecord('customerOrderRemarks', (ref) =>
  ref.watch(customerOrderRepositoryProvider).remarkHistory(),
);

interface RemarkChange {
  readonly remark: string;
  readonly remove: boolean;
}

/** Adds a remark to them, or removes it. */
export const changeRemarks = command('changeRemarks', {
  send: (ref, change: RemarkChange) => ref.read(customerOrderRepositoryProvider).remarkHistory(change),
  find: 'again',
  tellsElsewhere: false,
  renew: (ref, _, answer) => showAnswer(ref, customerOrderRemarksProvider, answer),
});
