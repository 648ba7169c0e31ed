/*
 * Leads to the recording of the commitment video, as a whole card that follows the review status
 * or as a single button. Both take their label and action from useCommitmentStep, so the wording
 * for a status can't differ between them. The status comes in from outside; pressing only opens
 * the page for the video.
 */
import { workerProfileChanges } from '#features/profile/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import type { ReceivingConfirmationState } from '../domain/receiving-confirmation-state.ts';
import { openCommitmentVideo } from '../routes.ts';
import { CorvaneReceivingSuccess } from './corvane-receiving-design.tsx';
import { NextButton, OpeningStatusCard } from './opening-status-card.tsx';

/** The wallets are ready: what is left is the promise on video. */
export function CommitmentCard({ state }: { state: ReceivingConfirmationState }) {
  const { commitmentStatus: status, commitmentRejectionReason: reason } = state;
  // Called ahead of the switch because a hook has to run on every render, although the approved
  // card has no use for it.
  const step = useCommitmentStep(status);
  switch (status) {
    case 'APPROVED':
      return (
        <CorvaneReceivingSuccess
          title="接单认证已完成"
          message="收款开通和安全承诺均已通过，现在可以上线接单。"
        />
      );
    case 'PENDING_REVIEW':
      return (
        <OpeningStatusCard
          icon="shield"
          title="安全承诺审核中"
          message="视频已提交，平台审核通过后即可上线接单。"
          action={step}
        />
      );
    case 'REJECTED':
      return (
        <OpeningStatusCard
          icon="info"
          tone="warning"
          title="安全承诺需要重录"
          message={reason ?? '请按平台要求重新录制承诺视频。'}
          action={step}
        />
      );
    // Takes every other status, including one that isn't known here, as a video still to be
    // recorded.
    default:
      return (
        <CorvaneReceivingSuccess
          title="收款账户已开通"
          message="已完成平台要求的收款认证，请继续录制安全承诺视频。"
        >
          <NextButton {...step} />
        </CorvaneReceivingSuccess>
      );
  }
}

/** Below the card of the other wallet, which says nothing of it. */
export function CommitmentButton({ status }: { status: string }) {
  // A value means that a change to the profile is under way; the button has no handler until it is
  // over.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const { label, onPressed } = useCommitmentStep(status);
  return <CorvaneButton expand size="large" label={label} onPressed={isBusy ? undefined : onPressed} />;
}

/**
 * Only statuses that need other words than the default label are listed.
 */
const labels = lookupTable({ PENDING_REVIEW: '查看审核状态', REJECTED: '重新录制' });

function useCommitmentStep(status: string) {
  const route = useRoute();
  return {
    label: labels[status] ?? '录制安全承诺',
    onPressed: () => void openCommitmentVideo(route),
  };
}
