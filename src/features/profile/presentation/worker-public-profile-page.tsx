import { clsx } from 'clsx';
import { useEffect } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { type Draft, draftProvider } from '#shared/application/drafts.ts';
import { useLoadedAnew } from '#shared/application/touched.ts';
import { useDraft } from '#shared/application/use-draft.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { submitPublicProfileChange, workerProfileChanges } from '../application/worker-profile-changes.ts';
import { workerProfileProvider } from '../application/worker-profile-controller.ts';
import { type WorkerProfileFields, workerProfileFields } from '../domain/worker-profile-fields.ts';
import { WorkerDetailsFields } from './worker-details-fields.tsx';
import styles from './worker-public-profile-page.module.css';

const title = '个人资料';

/** What customers read about the technician. A change shows to them after its review. */
export function WorkerPublicProfilePage() {
  useLoadedAnew(workerProfileProvider);
  const { value: draft } = useValue(draftProvider('publicProfile', '', untouched));
  return (
    <LoadedPage title={title} from={workerProfileProvider} failure="资料加载失败">
      {({ profile }) => draft && <ProfileForm saved={workerProfileFields(profile, true)} draft={draft} />}
    </LoadedPage>
  );
}

const untouched: Partial<WorkerProfileFields> = {};

interface ProfileFormProps {
  /** Also what still waits for its review. */
  saved: WorkerProfileFields;
  draft: Draft<Partial<WorkerProfileFields>>;
}

function ProfileForm({ saved, draft }: ProfileFormProps) {
  const route = useRoute();
  const form = useCorvaneForm();
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const { content: touched, change, send } = useDraft(draft, () => {});
  // Who leaves the page gives the changes up, and may open it again while it still moves out. Only an app that was killed
  // brings them back.
  useEffect(() => void route.result.then(() => draft.end()), [route, draft]);
  const submit = useAction(
    async () => {
      if (!form.validate()) return;
      await send(submitPublicProfileChange, touched);
      return { success: '公开资料已提交审核，审核通过后展示给用户' };
    },
    (error) => CorvaneToast.info(errorText(error, '提交失败')),
  );
  useStayWhile(submit.isBusy);
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton
          label="提交资料审核"
          loading={isBusy}
          loadingLabel={submit.isBusy ? '提交中…' : undefined}
          onPressed={() => void submit.run()}
          testId="submitPublicProfileButton"
        />
      }
    >
      <CorvaneForm form={form} isSaving={submit.isBusy} className={styles.form}>
        <ReviewNotice />
        <WorkerDetailsFields fields={{ ...saved, ...touched }} onChanged={change} />
      </CorvaneForm>
    </CorvanePage>
  );
}

function ReviewNotice() {
  const profile = useValue(workerProfileProvider, ({ value }) => value?.profile);
  const { publicProfileReviewStatus: status, publicProfileRejectionReason: reason } = profile ?? {};
  if (status !== 'PENDING' && status !== 'REJECTED') return null;
  const isRejected = status === 'REJECTED';
  return (
    <p className={clsx(styles.notice, isRejected && styles.rejected)}>
      <CorvaneIcon icon={isRejected ? 'error' : 'info'} size={20} />
      {isRejected ? (reason ?? '资料未通过审核') : '完整公开资料审核中，再次提交会更新本次审核内容'}
    </p>
  );
}
