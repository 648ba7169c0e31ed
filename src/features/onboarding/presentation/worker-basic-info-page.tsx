import { errorText } from '#core/errors/error-text.ts';
import {
  type WorkerProfileFields,
  workerProfileFields,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { WorkerDetailsFields } from '#features/profile/views.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { type Draft, draftProvider } from '#shared/application/drafts.ts';
import { useLoadedAnew } from '#shared/application/touched.ts';
import { useDraft } from '#shared/application/use-draft.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveApplicationDraft } from '../application/application-changes.ts';
import { goOnToCertification } from '../routes.ts';
import styles from './application-form.module.css';

const title = '基本信息';

/** The first step of the application: who the technician is. */
export function WorkerBasicInfoPage() {
  useLoadedAnew(workerProfileProvider);
  const { value: draft } = useValue(draftProvider('basicInfo', '', untouched));
  return (
    <LoadedPage title={title} from={workerProfileProvider} failure="资料加载失败">
      {({ profile }) => draft && <BasicInfoForm saved={workerProfileFields(profile)} draft={draft} />}
    </LoadedPage>
  );
}

const untouched: Partial<WorkerProfileFields> = {};

interface BasicInfoFormProps {
  saved: WorkerProfileFields;
  draft: Draft<Partial<WorkerProfileFields>>;
}

function BasicInfoForm({ saved, draft }: BasicInfoFormProps) {
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const form = useCorvaneForm();
  const underWay = useValue(workerProfileChanges());
  // Also when the page was left meanwhile and is opened again.
  const isSaving = underWay?.command === saveApplicationDraft;
  const goOn = () => {
    if (isStillHere()) void goOnToCertification(navigator);
  };
  const { content: touched, change, send } = useDraft(draft, goOn);

  const save = useAction(
    async () => {
      if (!form.validate()) return CorvaneToast.info('请完善标红的必填项');
      await send(saveApplicationDraft, touched);
      goOn();
    },
    (error) => CorvaneToast.info(errorText(error, '保存失败')),
  );

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton
          label="保存基本信息"
          loading={underWay !== undefined}
          onPressed={() => void save.run()}
        />
      }
    >
      <CorvaneForm form={form} isSaving={isSaving} className={styles.form}>
        <WorkerDetailsFields fields={{ ...saved, ...touched }} onChanged={change} isOnboarding />
      </CorvaneForm>
    </CorvanePage>
  );
}
