/*
 * Lets workers edit their public profile and submit it for review. The loaded profile and the last
 * submission of this visit form the base values, and `useTouched` keeps the edits apart from them.
 * Submitting validates, sends the edits, and then makes the shown content the new submission
 * before the edits are dropped. A notice above the inputs tells whether a review is pending or was
 * refused.
 */
import { clsx } from 'clsx';
import { useState } from 'react';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useLoadedAnew, useTouched } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { submitPublicProfileChange } from '../application/worker-profile-changes.ts';
import { workerProfileChanges, workerProfileProvider } from '../application/worker-profile-controller.ts';
import type { WorkerProfile } from '../domain/worker-profile.ts';
import { publicProfileFields, type WorkerProfileFields } from '../domain/worker-profile-fields.ts';
import { WorkerDetailsFields } from './worker-details-fields.tsx';
import styles from './worker-public-profile-page.module.css';

/**
 * Shared by the loading state and the form, so the bar keeps its title when the profile arrives.
 */
const title = '个人资料';

/** What customers read about the technician. A change shows to them after its review. */
export function WorkerPublicProfilePage() {
  useLoadedAnew(workerProfileProvider);
  return (
    <LoadedPage title={title} from={workerProfileProvider} failure="资料加载失败">
      {({ profile }) => <ProfileForm profile={profile} />}
    </LoadedPage>
  );
}

function ProfileForm({ profile }: { profile: WorkerProfile }) {
  const providers = useProviders();
  const form = useCorvaneForm();
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  // Undefined until the first successful submission, and kept just as long as this form is
  // mounted. It feeds the base values below and goes along with the next submission.
  const [submitted, setSubmitted] = useState<WorkerProfileFields>();
  const { content, touched, touch, forget } = useTouched(publicProfileFields(profile, submitted));
  const submit = useAction(async () => {
    // Invalid input ends the action here, before anything is sent and without a toast.
    if (!form.validate()) return;
    await submitPublicProfileChange(providers, { touched, submitted });
    // Runs after the request has succeeded; if that throws, the edits stay touched and can be sent
    // again. Remembering the content belongs together with forgetting the edits: without it the
    // inputs would fall back to the values from before the submission.
    setSubmitted(content);
    forget(touched);
    return { success: '公开资料已提交审核，审核通过后展示给用户' };
  }, failureToast('提交失败'));
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} className={styles.page}>
      <CorvaneForm form={form} isSaving={submit.isBusy} className={styles.form}>
        <ReviewNotice profile={profile} />
        <WorkerDetailsFields fields={content} onChanged={touch} />
      </CorvaneForm>
      <CorvaneButton
        size="large"
        expand
        label="提交资料审核"
        loading={isBusy}
        loadingLabel="提交中…"
        onPressed={() => void submit.run()}
        testId="submitPublicProfileButton"
      />
    </CorvanePage>
  );
}

function ReviewNotice({ profile }: { profile: WorkerProfile }) {
  const { publicProfileReviewStatus: status, publicProfileRejectionReason: reason } = profile;
  // Any other status draws no notice.
  if (status !== 'PENDING' && status !== 'REJECTED') return null;
  const isRejected = status === 'REJECTED';
  return (
    <p className={clsx(styles.notice, isRejected && styles.rejected)}>
      <CorvaneIcon icon={isRejected ? 'error' : 'info'} size={20} />
      {isRejected ? (reason ?? '资料未通过审核') : '完整公开资料审核中，再次提交会更新本次审核内容'}
    </p>
  );
}
