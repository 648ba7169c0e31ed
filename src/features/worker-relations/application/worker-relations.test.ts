/*
 * Checks a race in the relations list: the history is emptied while a reload is still waiting, and
 * the late answer must not bring the old entry back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { homeServiceLocationProvider } from '#features/service-location/providers.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { workerRelationsProvider } from './worker-relations.ts';

const seen = { items: [{ worker: { workerNo: 'W001' }, lastViewedAt: new Date(0) }], total: 1 };
const nobody = { items: [], total: 0 };
const listViewHistory = vi.fn(async (): Promise<object> => seen);

const container = new Container([
  override(homeServiceLocationProvider, undefined),
  override(customerWorkerRepositoryProvider, { listViewHistory } as never),
]);
afterEach(() => container.dispose());

test('a history that is cleared while it is loaded again stays empty', async () => {
  const history = workerRelationsProvider('history');
  container.listen(history, () => {});
  await container.outcome(history);
  const early = pendingAnswer<object>();
  listViewHistory.mockReturnValueOnce(early.promise);
  container.invalidate(history);
  // The second fetch has to be under way before take() runs; otherwise there would be no old
  // answer to outrun.
  await vi.waitFor(() => expect(listViewHistory).toHaveBeenCalledTimes(2));

  // Fetches from here on find nothing, so only the held answer could still bring the entry back.
  listViewHistory.mockResolvedValue(nobody);
  container.notifier(history).take();
  early.resolve(seen);
  await expect(container.outcome(history)).resolves.toMatchObject(nobody);
});
