/*
 * Reads and writes what people tell the platform: feedback, replies to it and reports. Lists and
 * threads are providers, and the three commands pair a `send` with a `find` that looks for the
 * same entry on the backend, since an answer can be lost after the entry was stored. After a
 * command, `renew` makes the lists it touches load again. The matching in `find` is strict,
 * because taking an older entry for the new one would lose what the person wrote.
 */
import { isSince } from '#api/client/server-clock.ts';
import { customerPortalRepositoryProvider } from '#api/endpoints.ts';
import type { PortalAudience } from '#api/portal-api.ts';
import { asyncProvider, command, family } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { retained } from '#shared/application/retained.ts';
import { feedbackSummary, isFromStaff } from '../domain/feedback-texts.ts';
import { portalRepositoryOf } from '../domain/portal-repository.ts';

const pageSize = 20;

/** Without one, whatever their state. */
type StatusGroup = string | undefined;

/** What the customer has written to the platform. */
export const feedbackListProvider = family((statusGroup: StatusGroup) =>
  paginatedList('feedbackList', (ref, page) =>
    ref.read(customerPortalRepositoryProvider).feedback({ page, pageSize, statusGroup }),
  ),
);

/** One of them, with everything that was said about it. */
export const feedbackThreadProvider = family((id: string) =>
  asyncProvider('feedbackThread', (ref) => ref.watch(customerPortalRepositoryProvider).feedbackDetail(id)),
);

/** Whom and what the customer has reported. */
export const reportListProvider = family((statusGroup: StatusGroup) =>
  paginatedList('reportList', (ref, page) =>
    ref.read(customerPortalRepositoryProvider).reports({ page, pageSize, statusGroup }),
  ),
);

export interface AttachmentKey {
  /**
   * Decides which download is used, and therefore whether `ownerId` is read as the id of a
   * feedback or of a report.
   */
  readonly kind: 'feedback' | 'report';
  readonly ownerId: string;
  readonly id: string;
}

/** A picture that was sent along. It stays in the memory for a while, and never on the device. */
export const attachmentProvider = family(({ kind, ownerId, id }: AttachmentKey) =>
  asyncProvider('attachment', (ref) => {
    const repository = ref.watch(customerPortalRepositoryProvider);
    return retained(
      ref,
      kind === 'feedback'
        ? repository.downloadFeedbackAttachment(ownerId, id)
        : repository.downloadReportAttachment(ownerId, id),
    );
  }),
);

/**
 * Searches look at this first page only, so an entry beyond its 20 items isn't found.
 */
const newest = { page: 1, pageSize };

interface FeedbackDraft {
  readonly category: string;
  readonly content: string;
  readonly filePaths: readonly string[];
}

export const createFeedback = command('createFeedback', {
  separate: true,
  send: (ref, { category, content, filePaths }: FeedbackDraft) =>
    ref.read(customerPortalRepositoryProvider).createFeedback(category, content, filePaths),
  async find(ref, { category, content }, since) {
    const portal = ref.read(customerPortalRepositoryProvider);
    const { items } = await portal.feedback(newest);
    for (const item of items) {
      const summary = feedbackSummary(item);
      // The subject may hold only the beginning of the text, so a prefix is enough to stay in the
      // running. With "优惠券不能用，每次都提示已过期" to send, a feedback that says "优惠券不能用" passes here and is
      // told apart below.
      const isAlike =
        isSince(since, item.createdAt) && item.category === category && content.startsWith(summary);
      if (!isAlike) continue;
      // The whole text is there already, which saves loading the thread.
      if (summary === content) return item;
      // Either the backend has cut it, or it is an earlier version, to which the person has added something.
      const [written] = (await portal.feedbackDetail(item.id)).messages;
      // The first message holds what was written in full. If it differs, the search goes on with
      // the next item; if the thread has no messages, the alike summary has to do.
      if (!written || written.content === content) return item;
    }
  },
  tellsElsewhere: '反馈可能未提交，请返回查看',
  renew: (ref) => ref.invalidate(feedbackListProvider),
});

interface FeedbackReply {
  readonly id: string;
  readonly content: string;
}

export const replyToFeedback = command('replyToFeedback', {
  // Keyed by the feedback, so replies to different feedbacks don't share a key.
  by: ({ id }: FeedbackReply) => id,
  separate: true,
  send: (ref, { id, content }: FeedbackReply) =>
    ref.read(customerPortalRepositoryProvider).replyFeedback(id, content),
  async find(ref, { id, content }, since) {
    const thread = await ref.read(customerPortalRepositoryProvider).feedbackDetail(id);
    // A reply from the staff with the same words doesn't count, nor does the person's own from
    // before `since`, such as an earlier "谢谢".
    const isThere = thread.messages.some(
      (message) => !isFromStaff(message) && message.content === content && isSince(since, message.createdAt),
    );
    return isThere ? thread : undefined;
  },
  tellsElsewhere: '回复可能未发送，请返回反馈查看',
  async renew(ref, { id }) {
    ref.invalidate(feedbackListProvider);
    // The open thread is loaded again and waited for, while the list is only marked as out of
    // date.
    await ref.refresh(feedbackThreadProvider(id));
  },
});

interface Report {
  readonly audience: PortalAudience;
  readonly targetType: string;
  /**
   * Left out when the target has no id; the command's key then ends after the type and a space.
   */
  readonly targetId?: string | undefined;
  readonly category: string;
  readonly description: string;
  readonly filePaths: readonly string[];
}

/** Reports somebody or something to the platform. */
export const createReport = command('createReport', {
  // Post 42 gives "POST 42". `reportUnderWay` asks for a lane with the same two fields, so both
  // have to stay enough to build the key.
  by: ({ targetType, targetId = '' }: Pick<Report, 'targetType' | 'targetId'>) => `${targetType} ${targetId}`,
  separate: true,
  // The audience picks the repository and is kept out of what is sent.
  send: (ref, { audience, ...report }: Report) => ref.read(portalRepositoryOf(audience)).createReport(report),
  async find(ref, { audience, targetType, targetId, category, description }, since) {
    const { items } = await ref.read(portalRepositoryOf(audience)).reports(newest);
    return items.find(
      (item) =>
        isSince(since, item.createdAt) &&
        // Every post that somebody reports for the same reason is described alike.
        item.targetType === targetType &&
        item.targetId === targetId &&
        item.category === category &&
        item.description === description,
    );
  },
  tellsElsewhere: '举报可能未提交，请返回查看',
  renew: (ref) => ref.invalidate(reportListProvider),
});
