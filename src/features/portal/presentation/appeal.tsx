/*
 * Draws an appeal about money: a summary with its state and outcome, and a card for each message
 * in it. Codes from the backend go through two lookup tables, and each use has a fallback, so an
 * unlisted code still shows something. Who wrote a message decides its style, and also its heading
 * where no sender name is given.
 */
import type { PortalFeedbackMessageModel, PortalFeedbackModel } from '#api/portal-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvaneStatusBadge } from '#shared/ui/status/corvane-status-badge.tsx';
import type { CorvaneStatusTone } from '#shared/ui/status/status-tone.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { isFromStaff } from '../domain/feedback-texts.ts';
import styles from './appeal.module.css';
import texts from './record-texts.module.css';

/** What the customer or the platform has said about it. */
export const AppealMessage = ({ message }: { message: PortalFeedbackMessageModel }) => (
  <CorvaneSurfaceCard padding={16} className={isFromStaff(message) ? styles.fromStaff : undefined}>
    <div className={texts.heading}>
      <CorvaneText variant="itemTitle">
        {message.senderName ?? (isFromStaff(message) ? '平台回复' : '我的说明')}
      </CorvaneText>
      <CorvaneText variant="secondary">{dateTimeText(message.createdAt)}</CorvaneText>
    </div>
    <CorvaneText as="p" className={texts.text}>
      {message.content}
    </CorvaneText>
  </CorvaneSurfaceCard>
);

/**
 * A missing reason, or a code that isn't listed, reads "其他费用争议".
 */
const appealReasons = lookupTable({
  CHARGE: '收费争议',
  REFUND: '退款争议',
  SERVICE: '服务费用争议',
});

/**
 * Label and tone sit in one tuple, so a new status needs both in a single place.
 */
const appealStatuses = lookupTable<readonly [label: string, tone: CorvaneStatusTone]>({
  OPEN: ['待处理', 'neutral'],
  IN_PROGRESS: ['处理中', 'warning'],
  WAITING_USER: ['等待回复', 'warning'],
  RESOLVED: ['已解决', 'success'],
  CLOSED: ['已关闭', 'neutral'],
});

/** Which money is in dispute, and what the platform has decided. */
export function AppealSummary({ appeal }: { appeal: PortalFeedbackModel }) {
  // An unlisted status is shown as its raw code in a neutral tone. The fallback has to be a whole
  // tuple, because destructuring undefined would throw.
  const [label, tone] = appealStatuses[appeal.status] ?? [appeal.status, 'neutral'];
  // The second card appears only once there is a resolution with some text. A missing order number
  // shows a dash instead, so that row stays in place.
  return (
    <>
      <CorvaneSurfaceCard padding={16}>
        <CorvaneStatusBadge subject="申诉" text={label} tone={tone} />
        <CorvaneText as="h2" variant="pageTitle" className={styles.reason}>
          {appealReasons[appeal.appealReason ?? ''] ?? '其他费用争议'}
        </CorvaneText>
        <CorvaneText as="p" color="onSurfaceVariant">
          {`关联订单：${appeal.orderNo ?? '—'}`}
        </CorvaneText>
        <CorvaneText as="p" color="onSurfaceVariant">
          {`提交时间：${dateTimeText(appeal.createdAt)}`}
        </CorvaneText>
      </CorvaneSurfaceCard>
      {appeal.resolution && (
        <CorvaneSurfaceCard padding={16}>
          <CorvaneText as="h2" variant="sectionTitle">
            平台处理结论
          </CorvaneText>
          <CorvaneText as="p" className={texts.text}>
            {appeal.resolution}
          </CorvaneText>
        </CorvaneSurfaceCard>
      )}
    </>
  );
}
