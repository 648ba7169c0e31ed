import './testing/device-in-memory.ts';
import { expect, test, vi } from 'vitest';
import { sampleOrder } from '#api/testing/sample-order.ts';
import { signInProvider } from '#core/session/while-signed-in.ts';
import { OrderCache, workerOrderCacheProvider } from '#features/orders/providers.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { type DraftKind, draftsProvider, nothingWritten } from '#shared/application/drafts.ts';
import { unsentProvider, workerRefreshesProvider } from '#shared/application/feature-slots.ts';
import { draftBindings } from './draft-bindings.ts';

test('what was begun about a visit ends once its form can’t be opened any more, unless it is open', async () => {
  const orders = new OrderCache('', async () => Promise.reject(new Error('no device')));
  const app = new Container([
    ...draftBindings,
    override(signInProvider, { accountId: 'shen' }),
    override(workerOrderCacheProvider, orders),
  ]);
  vi.spyOn(console, 'warn').mockReturnValue();
  app.listen(workerRefreshesProvider, () => {});
  const drafts = app.read(draftsProvider);
  const begin = async (kind: DraftKind) => {
    const draft = await drafts?.open({ kind, about: 'order-1' }, nothingWritten);
    draft?.change({ text: '客户手机没电' });
    return draft;
  };
  for (const kind of ['arrival', 'start'] as const) await begin(kind);
  const stopShowing = (await begin('dispute'))?.listen(() => {});

  const left = async (status: string) => {
    await orders.keep(sampleOrder({ status }));
    await new Promise((resolve) => setTimeout(resolve));
    return drafts?.begun();
  };
  expect(await left('EN_ROUTE')).toEqual(['arrival', 'start', 'dispute']);
  expect(await left('ARRIVED')).toEqual(['start', 'dispute']);
  expect(await left('IN_SERVICE')).toEqual(['dispute']);
  stopShowing?.();
  expect(await left('COMPLETED')).toEqual([]);
  const isMissed = app.read(unsentProvider).map(({ isThere }) => isThere());
  expect(await Promise.all(isMissed)).toEqual([false, false]);
});
