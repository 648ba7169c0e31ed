import { ServerClock } from '#api/client/server-clock.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import { asyncProvider, command, family } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { refreshAfterAbsence } from '#shared/application/refresh-after-absence.ts';
import { retained } from '#shared/application/retained.ts';
import { portalRepositoryOf } from '../domain/portal-repository.ts';

const pageSize = 20;

/** How many notices wait to be read. */
export const unreadNoticesProvider = family((audience: PortalAudience) =>
  asyncProvider('unreadNotices', (ref) => {
    refreshAfterAbsence(ref);
    // Others come without a word to us, so the inbox asks whenever it shows again.
    return retained(ref, ref.watch(portalRepositoryOf(audience)).unreadNotificationCount());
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
  tellsElsewhere: false,
  send: (ref, { audience, id }: NoticeKey) => ref.read(portalRepositoryOf(audience)).markNotificationRead(id),
  // A notice opens without waiting for either.
  renew(ref, { audience, id }, isDone) {
    const notices = noticesProvider(audience);
    const list = isDone && ref.exists(notices) ? ref.read(notices).value : undefined;
    const notice = list?.items.find((shown) => shown.id === id);
    if (notice) ref.notifier(notices).take({ ...notice, readAt: ServerClock.instance.now() });
    else void ref.renew(notices);
    void ref.renew(unreadNoticesProvider(audience));
  },
});

export const markAllNoticesRead = command('markAllNoticesRead', {
  find: 'again',
  tellsElsewhere: false,
  send: (ref, audience: PortalAudience) => ref.read(portalRepositoryOf(audience)).markAllNotificationsRead(),
  by: (audience: PortalAudience) => audience,
  // Only the backend knows which they were: others may have come, or be on their way here as unread ones.
  renew: (ref, audience) =>
    Promise.all([ref.renew(unreadNoticesProvider(audience)), ref.renew(noticesProvider(audience))]),
});
