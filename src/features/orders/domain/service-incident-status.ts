import { lookupTable } from '#runtime/lookup-table.ts';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';

/** What became of a customer who couldn't be reached at the door. */
const statuses = lookupTable<{ label: string; tone: CorvaneStatusTone }>({
  WAITING: { label: '现场联系中', tone: 'warning' },
  SUBMITTED: { label: '平台审核中', tone: 'warning' },
  APPROVED_REFUNDING: { label: '余款退回中', tone: 'accent' },
  APPROVED_SETTLING: { label: '资金处理中', tone: 'accent' },
  RESOLVED: { label: '处理完成', tone: 'info' },
  CANCELLED: { label: '已撤销', tone: 'info' },
  REJECTED: { label: '审核未通过', tone: 'danger' },
  FAILED: { label: '处理异常', tone: 'danger' },
});

export const serviceIncidentStatusLabel = (status: string) => statuses[status]?.label ?? '处理中';

export const serviceIncidentStatusTone = (status: string) => statuses[status]?.tone ?? 'accent';

/** Whether the platform has agreed to the technician's account. */
export const serviceIncidentIsApproved = (status: string) =>
  ['APPROVED_REFUNDING', 'APPROVED_SETTLING', 'RESOLVED'].includes(status);
