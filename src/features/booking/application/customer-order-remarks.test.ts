/*
 * Checks that the remarks shown after a change come from the answer to that change, not from
 * loading the list again.
 */
import { expect, test, vi } from 'vitest';
import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { changeRemarks, customerOrderRemarksProvider } from './customer-order-remarks.ts';

test('a remark is saved and shown although the earlier ones can’t be loaded again', async () => {
  // The first call loads the list. Later, a call with a change answers with just that remark,
  // while one without a change never settles, so waiting for a reload would hang the test.
  const remarkHistory = vi
    .fn()
    .mockResolvedValueOnce(['家里有猫'])
    .mockImplementation((change) => (change ? Promise.resolve([change.remark]) : new Promise(() => {})));
  const container = new Container([override(customerOrderRepositoryProvider, { remarkHistory } as never)]);
  container.listen(customerOrderRemarksProvider, () => {});
  await container.outcome(customerOrderRemarksProvider);
  await changeRemarks(container, { remark: '请勿按门铃', remove: false });
  await changeRemarks(container, { remark: '请先沟通', remove: false });
  expect(container.read(customerOrderRemarksProvider).value).toEqual(['请先沟通']);
});
