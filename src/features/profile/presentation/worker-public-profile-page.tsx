import { clsx } from 'clsx';
import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { useStillHere } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { submitPublicProfileChange, workerProfileChanges } from '../application/worker-profile-changes.ts';
import { workerProfileProvider } from '../application/worker-profile-controller.ts';
import type { WorkerProfile } from '../domain/worker-profile.ts';
import { publicProfileChangeFrom, workerProfileFields } from '../domain/worker-profile-fields.ts';
import { WorkerDetailsFields } from './worker-details-fields.tsx';
import styles from './worker-public-profile-page.module.css';

const appBar = <CorvaneAppBar title="个人资料" />;

/** What customers read about the technician. A change shows to them after its review. */
export function WorkerPublicProfilePage() {
  const { value } = useValue(workerProfileProvider);
  if (value) return <ProfileForm profile={value.profile} />;
  return (
    <CorvanePage appBar={appBar}>
      <Loaded from={workerProfileProvider} failure="资料加载失败">
        {() => null}
      </Loaded>
    </CorvanePage>
  );
}

function ProfileForm({ profile }: { profile: WorkerProfile }) {
  const providers = useProviders();
  const isStillHere = useStillHere();
  const form = useCorvaneForm();
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  // What comes from the backend later never overwrites what somebody types.
  const [fields, setFields] = useState(() => workerProfileFields(profile, true));
  const submit = useAction(
    async () => {
      if (!form.validate()) return;
      await submitPublicProfileChange(providers, publicProfileChangeFrom(fields));
      if (isStillHere()) CorvaneToast.success('公开资料已提交审核，审核通过后展示给用户');
    },
    (error) => CorvaneToast.info(errorText(error, '提交失败')),
  );
  return (
    <CorvanePage
      appBar={appBar}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton
          label={isBusy ? '提交中…' : '提交资料审核'}
          loading={isBusy}
          onPressed={() => void submit.run()}
          testId="submitPublicProfileButton"
        />
      }
    >
      <CorvaneForm form={form} className={styles.form}>
        <ReviewNotice profile={profile} />
        <WorkerDetailsFields
          fields={fields}
          onChanged={(changes) => setFields((before) => ({ ...before, ...changes }))}
        />
      </CorvaneForm>
    </CorvanePage>
  );
}

function ReviewNotice({ profile }: { profile: WorkerProfile }) {
  const { publicProfileReviewStatus: status, publicProfileRejectionReason: reason } = profile;
  if (status !== 'PENDING' && status !== 'REJECTED') return null;
  const isRejected = status === 'REJECTED';
  return (
    <p className={clsx(styles.notice, isRejected && styles.rejected)}>
      <CorvaneIcon icon={isRejected ? 'error' : 'info'} size={20} />
      {isRejected ? (reason ?? '资料未通过审核') : '完整公开资料审核中，再次提交会更新本次审核内容'}
    </p>
  );
}
