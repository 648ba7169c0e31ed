import type { PortalAudience } from '#api/portal-api.ts';
import { asyncProvider, command, family, type Providers } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { retainPageData } from '#shared/application/retain-page-data.ts';
import { portalRepositoryOf } from '../domain/portal-repository.ts';

const pageSize = 20;

/** How many notices wait to be read. */
export const unreadNoticesProvider = family((audience: PortalAudience) =>
  asyncProvider('unreadNotices', (ref) => {
    refreshAfterAbsence(ref);
    // Others come without a word to us, so the inbox asks whenever it shows again.
    retainPageData(ref);
    return ref.watch(portalRepositoryOf(audience)).unreadNotificationCount();
  }),
);

/** What the platform has told this account. */
export const noticesProvider = family((audience: PortalAudience) =>
  paginatedList('notices', (ref, page) =>
    ref.read(portalRepositoryOf(audience)).notifications({ page, pageSize }),
  ),
);

/** What it has told everybody. */
export const announcementsProvider = family((audience: PortalAudience) =>
  paginatedList('announcements', (ref, page) =>
    ref.read(portalRepositoryOf(audience)).announcements({ page, pageSize }),
  ),
);

interface NoticeKey {
  readonly audience: PortalAudience;
  readonly id: string;
}

export const markNoticeRead = command('markNoticeRead', {
  by: ({ audience, id }: NoticeKey) => `${audience} ${id}`,
  find: 'again',
  send: (ref, { audience, id }: NoticeKey) => ref.read(portalRepositoryOf(audience)).markNotificationRead(id),
  // A notice opens without waiting for them.
  renew: (ref, { audience }) => void renewNotices(ref, audience),
});

export const markAllNoticesRead = command('markAllNoticesRead', {
  find: 'again',
  send: (ref, audience: PortalAudience) => ref.read(portalRepositoryOf(audience)).markAllNotificationsRead(),
  renew: renewNotices,
});

/** The list and every number that counts it. */
async function renewNotices(ref: Providers, audience: PortalAudience) {
  await Promise.all([ref.renew(unreadNoticesProvider(audience)), ref.renew(noticesProvider(audience))]);
}
