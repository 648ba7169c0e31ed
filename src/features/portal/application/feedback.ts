import { isSince, ServerClock } from '#api/client/server-clock.ts';
import { customerPortalRepositoryProvider } from '#api/endpoints.ts';
import { list, type ModelOf, oneOf, optional, record, text, timestamp } from '#api/json/index.ts';
import { asyncProvider, command, family, type Providers } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { type PhotoDraft, photoDraftsProvider, photoName } from '#shared/application/photo-drafts.ts';
import { retainPageData } from '#shared/application/retain-page-data.ts';
import { unsavedFormsProvider, withUnsavedAbout } from '#shared/application/unsaved-forms.ts';
import { feedbackSummary, isFromStaff } from '../domain/feedback-texts.ts';
import { portalRepositoryOf } from '../domain/portal-repository.ts';

const pageSize = 20;
const secondsBetweenLooks = 10;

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
  asyncProvider('feedbackThread', async (ref) => {
    try {
      return await ref.watch(customerPortalRepositoryProvider).feedbackDetail(id);
    } finally {
      // Whoever looks at it waits for an answer. A slow network gets the time that it needs.
      const look = setTimeout(() => ref.invalidateSelf(), secondsBetweenLooks * 1000);
      ref.onDispose(() => clearTimeout(look));
    }
  }),
);

/** Whom and what the customer has reported. */
export const reportListProvider = family((statusGroup: StatusGroup) =>
  paginatedList('reportList', (ref, page) =>
    ref.read(customerPortalRepositoryProvider).reports({ page, pageSize, statusGroup }),
  ),
);

export interface AttachmentKey {
  readonly kind: 'feedback' | 'report';
  readonly ownerId: string;
  readonly id: string;
}

/** A picture that was sent along. It stays in the memory for a while, and never on the device. */
export const attachmentProvider = family(({ kind, ownerId, id }: AttachmentKey) =>
  asyncProvider('attachment', (ref) => {
    retainPageData(ref);
    const repository = ref.watch(customerPortalRepositoryProvider);
    return kind === 'feedback'
      ? repository.downloadFeedbackAttachment(ownerId, id)
      : repository.downloadReportAttachment(ownerId, id);
  }),
);

/** Whether it came in since it was written. Who reports the same by one tap within a day tries once more to send it. */
const isNew = ({ createdAt }: { readonly createdAt: Date }, writtenAt: Date | undefined) =>
  isSince(writtenAt ?? new Date(ServerClock.instance.now().getTime() - 24 * 60 * 60_000), createdAt);
const newest = { page: 1, pageSize };

interface SubmissionKey {
  readonly kind: 'feedback' | 'report';
  /** Whom or what it is about, where that is given. */
  readonly about: string;
}

/** What the form for a feedback or a report begins with: what was typed earlier about the same, if it wasn't sent. */
export const submissionFormProvider = family(({ kind, about }: SubmissionKey) =>
  asyncProvider('submissionForm', async (ref) => {
    const typed = await withUnsavedAbout(ref, kind, { about, category: '', content: '' });
    const pictures = await ref.read(photoDraftsProvider)?.read(kind);
    const begun: PhotoDraft = pictures?.text === about ? pictures : { text: about, photos: [] };
    return { typed, begun };
  }),
);

/** What an earlier start has sent is no longer in its form. */
async function emptyForm(ref: Providers, kind: SubmissionKey['kind'], isSent: (typed: string) => boolean) {
  const forms = ref.read(unsavedFormsProvider);
  const typed = (await forms?.read(kind)) as { readonly content?: string } | undefined;
  if (!typed?.content || !isSent(typed.content.trim())) return;
  forms?.forget(kind);
  ref.read(photoDraftsProvider)?.foundSent(kind);
}

const FeedbackDraft = record({
  category: text,
  content: text,
  filePaths: list(text),
  /** By the backend's clock. The first release didn't note it. */
  writtenAt: optional(timestamp),
});
export type FeedbackDraft = ModelOf<typeof FeedbackDraft>;

export const createFeedback = command('createFeedback', {
  by: () => '',
  send: (ref, { category, content, filePaths }: FeedbackDraft) =>
    ref.read(customerPortalRepositoryProvider).createFeedback(category, content, filePaths),
  wish: ({ writtenAt: _, filePaths, ...feedback }) => ({ ...feedback, filePaths: filePaths.map(photoName) }),
  overtaken: '之前的反馈已提交，如需补充图片请再次提交',
  lasting: true,
  persisted: FeedbackDraft,
  async find(ref, { category, content, writtenAt }) {
    const { items } = await ref.read(customerPortalRepositoryProvider).feedback(newest);
    return items.find(
      (item) =>
        isNew(item, writtenAt) && item.category === category && content.startsWith(feedbackSummary(item)),
    );
  },
  renew: (ref) => ref.invalidate(feedbackListProvider),
  foundLater: (ref, feedback) =>
    emptyForm(ref, 'feedback', (typed) => typed.startsWith(feedbackSummary(feedback))),
});

interface FeedbackReply {
  readonly id: string;
  readonly content: string;
  /** How many messages there were. Others are only ever added at the end. */
  readonly after: number;
}

export const replyToFeedback = command('replyToFeedback', {
  by: ({ id }: FeedbackReply) => id,
  send: (ref, { id, content }: FeedbackReply) =>
    ref.read(customerPortalRepositoryProvider).replyFeedback(id, content),
  wish: ({ id, content }) => [id, content],
  async find(ref, { id, content, after }) {
    const thread = await ref.read(customerPortalRepositoryProvider).feedbackDetail(id);
    const isThere = thread.messages
      .slice(after)
      .some((message) => !isFromStaff(message) && message.content === content);
    return isThere ? thread : undefined;
  },
  async renew(ref, { id }) {
    ref.invalidate(feedbackListProvider);
    await ref.refresh(feedbackThreadProvider(id));
  },
});

const Report = record({
  audience: oneOf({ customer: 'customer', worker: 'worker' }),
  targetType: text,
  targetId: optional(text),
  category: text,
  description: text,
  filePaths: list(text),
  /** By the backend's clock, if somebody has written it. */
  writtenAt: optional(timestamp),
});
type Report = ModelOf<typeof Report>;

/** Reports somebody or something to the platform. */
export const createReport = command('createReport', {
  by: ({ targetType, targetId = '' }: Report) => `${targetType} ${targetId}`,
  send: (ref, { audience, writtenAt: _, ...report }: Report) =>
    ref.read(portalRepositoryOf(audience)).createReport(report),
  wish: ({ writtenAt: _, filePaths, ...report }) => ({ ...report, filePaths: filePaths.map(photoName) }),
  overtaken: '之前的举报已提交，如需补充图片请再次提交',
  lasting: true,
  persisted: Report,
  async find(ref, { audience, targetType, targetId, category, description, writtenAt }) {
    const { items } = await ref.read(portalRepositoryOf(audience)).reports(newest);
    return items.find(
      (item) =>
        isNew(item, writtenAt) &&
        // Every post that somebody reports for the same reason is described alike.
        item.targetType === targetType &&
        item.targetId === targetId &&
        item.category === category &&
        item.description === description,
    );
  },
  renew: (ref) => ref.invalidate(reportListProvider),
  foundLater: (ref, { description }) => emptyForm(ref, 'report', (typed) => description.endsWith(typed)),
});
