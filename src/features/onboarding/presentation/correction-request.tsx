/*
 * Tells somebody which part of the application has to be corrected and why, and opens the page for
 * it.
 */
import type {
  WorkerApplicationCorrectionTarget,
  WorkerProfile,
} from '#features/profile/domain/worker-profile.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { openCertification, openReceivingForm } from '../routes.ts';
import { OpeningStatusCard } from './opening-status-card.tsx';

/**
 * When both parts are to be corrected, the button starts with the papers. The type check demands
 * an entry for each target, so a new one can't be forgotten here.
 */
const requests = {
  certification: { title: '证件信息需要修改', action: '修改证件信息', open: openCertification },
  receiving: { title: '收款银行账号信息需要修改', action: '修改收款银行账号信息', open: openReceivingForm },
  both: { title: '入驻资料需要修改', action: '开始修改', open: openCertification },
} as const satisfies Record<WorkerApplicationCorrectionTarget, object>;

interface CorrectionRequestProps {
  target: WorkerApplicationCorrectionTarget;
  reason: WorkerProfile['rejectionReason'];
}

/** The bank opens no account before this is corrected, for neither wallet. */
export function CorrectionRequest({ target, reason }: CorrectionRequestProps) {
  const route = useRoute();
  // A reason that is missing or blank gives way to a general request below.
  const { title, action, open } = requests[target];
  return (
    <OpeningStatusCard
      icon="edit"
      tone="warning"
      title={title}
      message={reason?.trim() || '请按平台要求修改资料，完成后重新提交审核。'}
      action={{ label: action, onPressed: () => void open(route) }}
    />
  );
}
