import { expect, test, vi } from 'vitest';
import type { SupportOrder } from '#api/support-chat-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { hasMore } from '#shared/application/paginated-list.ts';
import { supportChatRepositoryProvider } from '../domain/support-chat-repository.ts';
import { supportOrdersProvider } from './support-chat.ts';

test.each([
  [30, 'empty'],
  [31, 'empty'],
  [59, 'empty'],
  [60, 'empty'],
  [59, 'the last one again'],
])(
  'of %i orders all can be chosen, also while another one comes in, if the page behind them is %s',
  async (count, end) => {
    let ids = Array.from({ length: count }, (_, number) => `${number}`);
    const orders = vi.fn(async (asked: number) => {
      if (orders.mock.calls.length > 9) throw new Error('asked without end');
      const page = end === 'empty' ? asked : Math.min(asked, Math.ceil(ids.length / 30));
      return ids.slice((page - 1) * 30, page * 30).map((id) => ({ id }) as SupportOrder);
    });
    const container = new Container([override(supportChatRepositoryProvider, { orders } as never)]);
    container.listen(supportOrdersProvider, () => {});
    await container.refresh(supportOrdersProvider);
    ids = ['new', ...ids];
    const shown = () => container.read(supportOrdersProvider).value;
    for (let page = 2; page <= 4; page += 1) await container.notifier(supportOrdersProvider).loadMore();
    expect(shown()?.loadMoreError).toBeUndefined();
    expect(shown()?.items).toHaveLength(count);
    expect(hasMore(shown() ?? { items: [], total: 1 })).toBe(false);
  },
);
