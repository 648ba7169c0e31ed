import type { AccountCancellationResult } from '#api/auth-models.ts';
import { clockText, fullDayText } from '#shared/format/dates.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './cancellation-status-notice.module.css';

/** Shows the state of the account cancellation that was requested on this device. */
export function CancellationStatusNotice({ cancellation }: { cancellation: AccountCancellationResult }) {
  const { icon, title, body } = noticeOf(cancellation);
  return (
    <CorvaneSurfaceCard padding={16} color="background" className={styles.notice}>
      <CorvaneIcon icon={icon} />
      <div>
        <h2 className={styles.title}>{title}</h2>
        <p className={styles.body}>{body}</p>
      </div>
    </CorvaneSurfaceCard>
  );
}

function noticeOf(cancellation: AccountCancellationResult): { icon: IconName; title: string; body: string } {
  const { status, scheduledFor, blockers } = cancellation;
  switch (status) {
    case 'PENDING':
      return {
        icon: 'clock',
        title: '注销申请处理中',
        body: `预计 ${fullDayText(scheduledFor)} ${clockText(scheduledFor)} 后执行注销；现在登录会自动撤销申请。`,
      };
    case 'BLOCKED':
      return {
        icon: 'info',
        title: '注销未能完成',
        body: blockers.length
          ? `${blockers.map(({ label }) => label).join('、')}，请登录处理后重新申请。`
          : '账号仍有未完成业务，请登录处理后重新申请。',
      };
    case 'COMPLETED':
      return {
        icon: 'success',
        title: '原账号已完成注销',
        body: '原账号登录身份已经删除；再次登录将创建或进入新的账号。',
      };
    default:
      return { icon: 'info', title: '注销状态已更新', body: `本次注销申请状态为 ${status}。` };
  }
}
