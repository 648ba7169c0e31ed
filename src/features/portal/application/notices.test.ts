/*
 * Marks all notices as read while a second page is still loading, with an in-memory repository in
 * place of the backend. The test holds that page back until the marking is done, then checks that
 * the list ends up complete and without an unread notice.
 */
import { expect, test, vi } from 'vitest';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { customerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalApi } from '#api/portal-api.ts';
import type { PortalNotificationModel } from '#api/portal-models.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { markAllNoticesRead, noticesProvider } from './notices.ts';

test('once all are read, the list has also what came since, and nothing on its way brings back an unread one', async () => {
  const noticeOf = (id: string): PortalNotificationModel => ({
    id,
    title: id,
    content: '',
    publishedAt: new Date(),
    readAt: undefined,
  });
  // With 20 to a page, 30 notices leave a second page of 10 to load.
  let stored = Array.from({ length: 30 }, (_, index) => noticeOf(`n${index}`));
  let arrives = () => {};
  let onItsWay = Promise.resolve();
  const repository = {
    async notifications({ page, pageSize }) {
      // Cut before the wait, so a page that is held back still shows the store as it was when
      // asked.
      const items = stored.slice((page - 1) * pageSize, page * pageSize);
      if (page > 1) await onItsWay;
      return { items, page, total: stored.length };
    },
    async markAllNotificationsRead() {
      // Makes new objects instead of changing the old ones; otherwise the held page would turn
      // read as well and the test would prove nothing.
      stored = stored.map((notice) => ({ ...notice, readAt: new Date() }));
    },
    unreadNotificationCount: async () => 0,
  } satisfies Partial<SignedIn<PortalApi>>;
  const app = new Container([override(customerPortalRepositoryProvider, repository as never)]);
  const notices = noticesProvider('customer');
  app.listen(notices, () => {});
  await vi.waitFor(() => expect(app.read(notices).value?.items).toHaveLength(20));

  onItsWay = new Promise((resolve) => (arrives = resolve));
  const loading = app.notifier(notices).loadMore();
  // Moves everything down by one: the first page now ends with n18, and n19 has slipped to the
  // second.
  stored = [noticeOf('new'), ...stored];
  await markAllNoticesRead(app, 'customer');
  // The outdated page is let go only now, after the list was renewed.
  arrives();
  await loading;
  await app.notifier(notices).loadMore();
  const { items = [] } = app.read(notices).value ?? {};
  expect(items.map(({ id }) => id)).toEqual(stored.map(({ id }) => id));
  expect(items.filter(({ readAt }) => !readAt)).toEqual([]);
  app.dispose();
});
