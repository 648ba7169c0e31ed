import type { PortalFeedbackMessageModel, PortalFeedbackModel } from '#api/portal-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';

/** The backend puts them in front of what was written. */
const subjectLabels = lookupTable({
  BUG: '功能异常',
  SUGGESTION: '产品建议',
  COMPLAINT: '投诉反馈',
  CONSULTATION: '问题咨询',
  OTHER: '其他反馈',
});

/** What a feedback says, without the name of its category. */
export function feedbackSummary({ category, subject }: Pick<PortalFeedbackModel, 'category' | 'subject'>) {
  const label = `${subjectLabels[category]}：`;
  return subject.startsWith(label) ? subject.slice(label.length) : subject;
}

export const isFromStaff = ({ senderType }: PortalFeedbackMessageModel) => senderType === 'ADMIN';

const shortest = 5;

/** Why a text can't be sent yet; nothing if it can. */
export function submissionRefusal(kind: 'feedback' | 'report', text: string) {
  const { length } = text.trim();
  if (length === 0) return kind === 'report' ? '请填写事实描述' : '请填写反馈内容';
  if (length >= shortest) return undefined;
  return kind === 'report' ? `事实描述至少填写 ${shortest} 个字` : `请至少填写 ${shortest} 个字`;
}
