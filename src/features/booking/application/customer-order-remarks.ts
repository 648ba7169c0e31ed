import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { asyncProvider, command } from '#runtime/providers/index.ts';

/** What the customer has asked of technicians before. */
export const customerOrderRemarksProvider = asyncProvider(
  'customerOrderRemarks',
  (ref) => ref.watch(customerOrderRepositoryProvider).remarkHistory(),
  { retry: false },
);

interface RemarkChange {
  readonly remark: string;
  readonly remove: boolean;
}

/** Adds a remark to them, or removes it. */
export const changeRemarks = command('changeRemarks', {
  send: (ref, change: RemarkChange) => ref.read(customerOrderRepositoryProvider).remarkHistory(change),
  find: 'again',
  renew: (ref) => ref.renew(customerOrderRemarksProvider),
});
