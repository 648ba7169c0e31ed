/*
 * Draws the row under a review: its view count, two feedback buttons and a menu for reporting it.
 * A press on a feedback button goes through saveReviewFeedback, and the pressed state is read back
 * from the lane of that same command. Reporting runs on its own in useReport and leaves the
 * feedback alone. Both report a failure as a toast.
 */
import type { CustomerWorkerReviewModel, WorkerReviewFeedback } from '#api/customer-workers-models.ts';
import { createReport } from '#features/portal/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { usePending, useProviders } from '#runtime/providers/index.ts';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveReviewFeedback } from '../application/worker-reviews.ts';
import styles from './customer-review-action-bar.module.css';

interface CustomerReviewActionBarProps {
  /**
   * Needed to save feedback; a report names the review by its id alone.
   */
  workerNo: string;
  review: CustomerWorkerReviewModel;
}

/** How many have read a review, whether it helped, and the way to report it. */
export function CustomerReviewActionBar({ workerNo, review }: CustomerReviewActionBarProps) {
  const providers = useProviders();
  const report = useReport(review.id);
  // The lane is keyed by review id, so a save on one review doesn't mark the buttons of another.
  // Only the viewer's choice is taken from here; the three counts below are read from review
  // itself.
  const { viewerFeedback: feedback } = usePending(saveReviewFeedback.lane({ reviewId: review.id }), review);
  const save = useAction(
    (next: WorkerReviewFeedback | undefined) =>
      saveReviewFeedback(providers, { workerNo, reviewId: review.id, feedback: next }),
    () => CorvaneToast.info('操作失败，请稍后重试'),
  );

  // Pressing the active button sends undefined, which withdraws the feedback. With 'useful'
  // active, 'useful' again sends undefined, while 'notUseful' sends 'notUseful' and replaces the
  // choice in a single save.
  const button = (value: WorkerReviewFeedback, label: string, count: number) => (
    <CorvanePressable
      className={styles.feedback}
      onPressed={() => void save.run(feedback === value ? undefined : value)}
      aria-pressed={feedback === value}
    >
      <CorvaneIcon icon={value === 'useful' ? 'thumbUp' : 'thumbDown'} size={16} />
      {label}{' '}
      <span className={styles.count}>
        <FitWidth align="center">{count}</FitWidth>
      </span>
    </CorvanePressable>
  );
  return (
    <div className={styles.bar}>
      <span>{`浏览 ${review.viewCount}`}</span>
      <div className={styles.actions}>
        {button('useful', '有用', review.usefulCount)}
        {button('notUseful', '没用', review.notUsefulCount)}
        <CorvaneIconButton
          icon="more"
          iconSize={20}
          size="medium"
          color="currentColor"
          semanticLabel="更多评价操作"
          onPressed={() => void report.run()}
        />
      </div>
    </div>
  );
}

/**
 * Asks for confirmation in an action sheet, then files a report with fixed wording, since the
 * customer types nothing.
 */
function useReport(reviewId: string) {
  const providers = useProviders();
  const route = useRoute();
  return useAction(
    async () => {
      // The value has to be truthy: the next line takes a falsy result as no choice and returns
      // before anything is sent.
      const action = { value: true, label: '举报该评价', destructive: true };
      if (!(await showCorvaneCupertinoActionSheet(route, [action]))) return;
      await createReport(providers, {
        audience: 'customer',
        targetType: 'REVIEW',
        targetId: reviewId,
        category: '评价内容不当',
        description: '举报该评价内容，请平台核实处理。',
        filePaths: [],
      });
      // The success text is returned rather than shown here, so leaving the sheet without a choice
      // reports no success.
      return { success: '举报已提交' };
    },
    () => CorvaneToast.info('举报提交失败，请稍后重试'),
  );
}
