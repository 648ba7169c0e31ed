import { Notifier, notifier, type Providers } from '#runtime/providers/index.ts';
import { createReport } from './feedback.ts';

/** A post, or what somebody has said below one. */
export interface ReportedContent {
  readonly type: 'POST' | 'COMMENT';
  readonly id: string;
}

const nouns = { POST: '动态', COMMENT: '评论' } as const;
export const contentNoun = ({ type }: ReportedContent) => nouns[type];

const keyOf = ({ type, id }: ReportedContent) => `${type} ${id}`;

/** What the signed-in person has reported since they opened the app. */
class ReportedContents extends Notifier<ReadonlySet<string>> {
  build(): ReadonlySet<string> {
    return new Set();
  }

  add(content: ReportedContent) {
    this.state = new Set(this.state).add(keyOf(content));
  }

  has(content: ReportedContent) {
    return this.state.has(keyOf(content));
  }
}

export const reportedContentsProvider = notifier('reportedContents', () => new ReportedContents(), {
  keep: 'untilSignOut',
});

/** Once the same content is reported, there is nothing more to say about it. */
export async function reportContent(providers: Providers, content: ReportedContent, reason: string) {
  await createReport(providers, {
    audience: 'customer',
    targetType: content.type,
    targetId: content.id,
    category: reason,
    description: `举报该${contentNoun(content)}涉及${reason}，请平台核实处理。`,
    filePaths: [],
  });
  providers.notifier(reportedContentsProvider).add(content);
}

/** What is under way about it. */
export const reportUnderWay = ({ type, id }: ReportedContent) =>
  createReport.lane({ targetType: type, targetId: id });
