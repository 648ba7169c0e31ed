import { lookupTable } from '#runtime/lookup-table.ts';

const reportStatuses = lookupTable({
  SUBMITTED: '待受理',
  INVESTIGATING: '调查中',
  ACTIONED: '已处置',
  REJECTED: '未采纳',
  CLOSED: '已关闭',
});

/** What the pages of support, feedback and reports share. */
export const CorvaneFeedbackStyle = {
  background: '#fcf9f5',
  reportStatus: (status: string) => reportStatuses[status] ?? '处理中',
} as const;
