import { ServerClock } from '#api/client/server-clock.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import type { PortalNotificationModel } from '#api/portal-models.ts';
import { asyncProvider, command, family, notifier, type Ref } from '#runtime/providers/index.ts';
import { PaginatedListNotifier, paginatedList } from '#shared/application/paginated-list-notifier.ts';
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

class NoticeList extends PaginatedListNotifier<PortalNotificationModel> {
  readonly #audience: PortalAudience;

  constructor(audience: PortalAudience) {
    super();
    this.#audience = audience;
  }

  protected fetchPage(page: number) {
    return this.ref.read(portalRepositoryOf(this.#audience)).notifications({ page, pageSize });
  }

  protected itemKey({ id }: PortalNotificationModel) {
    return id;
  }

  /** The backend has noted that one was read. */
  markRead(noticeId: string) {
    const { value: list } = this.state;
    if (!list) return;
    const readAt = ServerClock.instance.now();
    const items = list.items.map((notice) =>
      notice.readAt || notice.id !== noticeId ? notice : { ...notice, readAt },
    );
    this.showChange({ ...list, items });
  }
}

/** What the platform has told this account. */
export const noticesProvider = family((audience: PortalAudience) =>
  notifier('notices', () => new NoticeList(audience)),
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
  // A notice opens without waiting for the number.
  renew: (ref, { audience, id }, isDone) => void renewNotices(ref, audience, isDone, id),
});

export const markAllNoticesRead = command('markAllNoticesRead', {
  find: 'again',
  send: (ref, audience: PortalAudience) => ref.read(portalRepositoryOf(audience)).markAllNotificationsRead(),
  by: (audience) => audience,
  renew: (ref, audience, isDone) => renewNotices(ref, audience, isDone),
});

/** The list and every number that counts it. */
async function renewNotices(ref: Ref, audience: PortalAudience, isDone?: boolean, noticeId?: string) {
  const notices = noticesProvider(audience);
  // Of all, only the backend knows which they were: others may have come, or be on their way here as unread ones.
  const isKnown = isDone && noticeId !== undefined && ref.exists(notices);
  if (isKnown) ref.notifier(notices).markRead(noticeId);
  await Promise.all([ref.renew(unreadNoticesProvider(audience)), !isKnown && ref.renew(notices)]);
}
