/*
 * Lets the technician enter basic details and saves them as a draft of the application. The loaded
 * profile is turned into form fields and handed to the form, which keeps the person's edits apart
 * from the saved values. Saving checks the form, sends the edits, and only then opens the
 * certification page and closes this one.
 */
import {
  type WorkerProfileFields,
  workerProfileFields,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { WorkerDetailsFields } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useLoadedAnew, useTouched } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { saveApplicationDraft } from '../application/application-changes.ts';
import { openCertification } from '../routes.ts';
import styles from './application-form.module.css';

const title = '基本信息';

/** The first step of the application: who the technician is. */
export function WorkerBasicInfoPage() {
  useLoadedAnew(workerProfileProvider);
  return (
    <LoadedPage title={title} from={workerProfileProvider} failure="资料加载失败">
      {({ profile }) => <BasicInfoForm saved={workerProfileFields(profile)} />}
    </LoadedPage>
  );
}

function BasicInfoForm({ saved }: { saved: WorkerProfileFields }) {
  const providers = useProviders();
  const route = useRoute();
  const form = useCorvaneForm();
  // Any profile change under way makes the button show as loading, even one that this form didn't
  // start.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const { content, touched, touch } = useTouched(saved);

  const save = useAction(async () => {
    // An incomplete form ends here, before anything is sent or another page opens.
    if (!form.validate()) return CorvaneToast.info('请完善标红的必填项');
    // Takes the edits alone, not the whole of `content`, so fields the person left as they were
    // aren't passed on.
    await saveApplicationDraft(providers, touched);
    // The way back leads to the checklist.
    void openCertification(route);
    // Reached only after a successful save. When the save throws, this page stays open and the
    // failure toast tells why nothing moved on.
    route.close();
  }, failureToast('保存失败'));

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton label="保存基本信息" loading={isBusy} onPressed={() => void save.run()} />
      }
    >
      <CorvaneForm form={form} isSaving={save.isBusy} className={styles.form}>
        <WorkerDetailsFields fields={content} onChanged={touch} isOnboarding />
      </CorvaneForm>
    </CorvanePage>
  );
}
