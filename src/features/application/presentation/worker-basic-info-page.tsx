import { errorText } from '#core/errors/error-text.ts';
import {
  validateExperience,
  validateHeight,
  validateName,
  validateWeight,
  type WorkerProfileFields,
  workerApplicationFrom,
} from '#features/profile/domain/worker-profile-fields.ts';
import { workerProfileChanges } from '#features/profile/providers.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { digitsOnly, rewriting } from '#shared/ui/forms/input-formatter.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { saveApplicationDraft } from '../application/application-changes.ts';
import { basicInfoFormProvider, useUnsavedForm } from '../application/unsaved-form.ts';
import { goOnToCertification } from '../routes.ts';
import styles from './application-form.module.css';
import { LoadedPage } from './loaded-page.tsx';

const title = '基本信息';

/** Up to three digits and one decimal. */
const weightFormatter = rewriting((text) => /^\d{0,3}(\.\d?)?/.exec(text)?.[0] ?? '');

/** The first step of the application: who the technician is. */
export const WorkerBasicInfoPage = () => (
  <LoadedPage title={title} from={basicInfoFormProvider} failure="资料加载失败">
    {(fields) => <BasicInfoForm opened={fields} />}
  </LoadedPage>
);

function BasicInfoForm({ opened }: { opened: WorkerProfileFields }) {
  const providers = useProviders();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const form = useCorvaneForm();
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const { content: fields, change, forget } = useUnsavedForm('basicInfo', opened);

  const save = useAction(
    async () => {
      if (!form.validate()) return CorvaneToast.info('请完善标红的必填项');
      await saveApplicationDraft(providers, workerApplicationFrom(fields));
      forget();
      if (isStillHere()) void goOnToCertification(navigator);
    },
    (error) => CorvaneToast.info(errorText(error, '保存失败')),
  );

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton label="保存基本信息" loading={isBusy} onPressed={() => void save.run()} />
      }
    >
      <CorvaneForm form={form} className={styles.form}>
        <CorvaneSurfaceCard>
          <CorvaneDividedRows>
            <CorvaneFormInputCell
              label="昵称"
              hint="例如：瑶瑶养生"
              required
              textInputAction="next"
              maxLength={5}
              value={fields.displayName}
              onChanged={(displayName) => change({ displayName })}
              validator={(text) => validateName(text, true)}
            />
            <CorvaneFormInputCell
              label="从业经验"
              hint="没有经验填 0"
              suffixText="年"
              required
              keyboardType="number"
              textInputAction="done"
              formatters={[digitsOnly]}
              value={fields.yearsExperience}
              onChanged={(yearsExperience) => change({ yearsExperience })}
              validator={validateExperience}
            />
            <CorvaneFormInputCell
              label="身高"
              hint="选填"
              suffixText="cm"
              keyboardType="number"
              formatters={[digitsOnly]}
              value={fields.heightCm}
              onChanged={(heightCm) => change({ heightCm })}
              validator={validateHeight}
            />
            <CorvaneFormInputCell
              label="体重"
              hint="选填"
              suffixText="kg"
              keyboardType="decimal"
              formatters={[weightFormatter]}
              value={fields.weightKg}
              onChanged={(weightKg) => change({ weightKg })}
              validator={validateWeight}
            />
          </CorvaneDividedRows>
        </CorvaneSurfaceCard>
        <CorvaneSurfaceCard className={styles.introduction}>
          <CorvaneText as="h2" variant="itemTitle">
            介绍
          </CorvaneText>
          <CorvaneTextarea
            look="plain"
            hint="介绍服务经验、擅长项目和服务理念"
            semanticLabel="介绍"
            maxLength={1000}
            minLines={4}
            maxLines={6}
            showCounter={false}
            value={fields.introduction}
            onChanged={(introduction) => change({ introduction })}
          />
        </CorvaneSurfaceCard>
      </CorvaneForm>
    </CorvanePage>
  );
}
