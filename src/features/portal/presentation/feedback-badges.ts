/*
 * Turns the raw codes of a feedback or report into a short text and a colour. Both functions are
 * pure and have a fallback, so a code unknown here still gets a badge.
 */
import { lookupTable } from '#runtime/lookup-table.ts';
import { colors } from '#shared/ui/theme/theme.ts';

export interface FeedbackBadge {
  text: string;
  color: string;
}

const other: FeedbackBadge = { text: '其他', color: '#328fe4' };

const categories = lookupTable<FeedbackBadge>({
  BUG: { text: '功能异常', color: '#ce7e13' },
  SUGGESTION: { text: '产品建议', color: '#8150d6' },
  COMPLAINT: { text: '投诉', color: '#d65151' },
  CONSULTATION: { text: '问题咨询', color: other.color },
});

/** A report names its category itself. */
export function categoryBadge(category: string, isReport: boolean): FeedbackBadge {
  // For a report only the colour is taken from here: '广告诈骗' is no key, so it keeps its own text
  // and gets #328fe4.
  const { text, color } = categories[category] ?? other;
  return { text: isReport ? category : text, color };
}

const answeredStatuses = {
  report: ['ACTIONED', 'REJECTED'],
  feedback: ['WAITING_USER', 'RESOLVED'],
};

export function statusBadge(status: string, isReport: boolean): FeedbackBadge {
  if (status === 'CLOSED') return { text: '已关闭', color: colors.onSurfaceVariant };
  if (answeredStatuses[isReport ? 'report' : 'feedback'].includes(status)) {
    return { text: isReport ? '已处理' : '已回复', color: '#299643' };
  }
  return { text: '处理中', color: '#e3940e' };
}
