/*
 * Collects the bank account, contact and place of business for paying a technician, and after
 * approval the details of the business and its legal representative too. The person's edits gather
 * in a partial record beside the saved data; the two are combined for display, and only the edits
 * go to the save command. Small helpers build the rows from a field key, which ties value, change
 * handler and validator together. Approval decides the title, the fields, the save command and the
 * wording.
 */
import { type ReactNode, useState } from 'react';
import {
  isValidChineseIdentityNumber,
  isValidChineseMainlandPhone,
  isValidUnifiedSocialCreditCode,
} from '#core/input/number-rules.ts';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import {
  accepting,
  bankCardNumberFormatter,
  chineseMainlandPhoneFormatter,
  inUpperCase,
} from '#shared/ui/forms/input-formatter.ts';
import type { TextControlProps } from '#shared/ui/forms/text-control.tsx';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import type { Validator } from '#shared/ui/forms/use-form-field.ts';
import { CorvanePickerFormField } from '#shared/ui/pickers/corvane-picker-form-field.tsx';
import { RegionCityPickerField, RegionPickerField } from '#shared/ui/pickers/region-picker-fields.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { saveReceivingDetails, saveReceivingDraft } from '../application/application-changes.ts';
import { savedReceivingFormProvider } from '../application/saved-receiving-form.ts';
import {
  type ReceivingFieldKey,
  type ReceivingFormData,
  receivingFieldErrors,
  withTouched,
} from '../domain/receiving-form.ts';
import styles from './application-form.module.css';
import { pickValidityDate } from './pick-validity-date.tsx';
import { showReceivingBankPicker } from './receiving-bank-picker.tsx';

/**
 * Also heads the page for an unsupported kind of business, whatever the stage of the application.
 */
const draftTitle = '收款银行账号信息';

/** Where a technician's money goes. Once the application is approved, also whose business it is. */
export function WorkerReceivingFormPage() {
  const route = useRoute();
  // While no profile is there, the stage is undefined and the page counts as not approved.
  const isApproved = useValue(workerProfileProvider, ({ value }) => value?.profile.stage === 'approved');
  const title = isApproved ? '收款主体资料' : draftTitle;
  // A falsy `saved` is a loaded answer, not a failure: it leads to a page that explains which
  // businesses are accepted and offers only the way back.
  return (
    <LoadedPage title={title} from={savedReceivingFormProvider} failure="收款资料加载失败">
      {(saved) =>
        saved ? (
          <ReceivingForm title={title} isApproved={isApproved} saved={saved} />
        ) : (
          <CorvanePage appBar={<CorvaneAppBar title={draftTitle} />}>
            <CorvaneErrorState
              title="仅支持个体工商户入驻"
              message="仅接受个体工商户资料，历史主体请联系客服处理。"
              actionLabel="返回"
              actionIcon="back"
              onAction={() => route.close()}
            />
          </CorvanePage>
        )
      }
    </LoadedPage>
  );
}

interface ReceivingFormProps {
  title: string;
  isApproved: boolean;
  saved: ReceivingFormData;
}

function ReceivingForm({ title, isApproved, saved }: ReceivingFormProps) {
  const providers = useProviders();
  const route = useRoute();
  const form = useCorvaneForm();
  // True for any profile change, not just this form's save. It disables the bank and region
  // pickers and makes the button show as loading, while the form itself is told only of its own
  // save.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  // Both commands are given the same record of edits, so the rest of the form needn't know which
  // one runs.
  const save = isApproved ? saveReceivingDetails : saveReceivingDraft;
  // Starts empty and gains only what the person changes. A save without edits therefore passes an
  // empty record.
  const [touched, setTouched] = useState<Partial<ReceivingFormData>>({});
  const { values, region, depositBankRegion } = withTouched(saved, touched);
  // Merges on two levels, since replacing `values` would lose earlier edits: a known cardNo and a
  // new address end up side by side. Working from `known` rather than from the drawn state also
  // keeps two changes made in quick succession.
  const set = (changed: ReceivingFormData['values']) =>
    setTouched((known) => ({ ...known, values: { ...known.values, ...changed } }));

  const saving = useAction(async () => {
    if (!form.validate()) return CorvaneToast.info('请完善标红的必填项');
    await save(providers, touched);
    // Success is told only when `close` reports that it closed the page.
    if (route.close()) CorvaneToast.success(isApproved ? '收款资料已保存' : '收款银行账号信息已保存');
  }, failureToast('保存失败'));
  const chooseBank = async () => {
    putKeyboardAway();
    // Closing the picker or choosing the same bank changes nothing, so a branch name typed earlier
    // survives.
    const bankName = await showReceivingBankPicker(route, values.bankName ?? '');
    // Another bank has other branches.
    if (bankName && bankName !== values.bankName) set({ bankName, depositBankName: '' });
  };
  const chooseDate = async (key: ReceivingFieldKey, label: string, allowForever: boolean) => {
    putKeyboardAway();
    // Worked out from the ending of the key: legalIdValidFrom is a start, legalIdValidTo isn't. A
    // new date field has to keep to these endings.
    const isStart = key.endsWith('ValidFrom');
    const date = await pickValidityDate(route, label, values[key] ?? '', { allowForever, isStart });
    // Leaving the picker without a date keeps the former one.
    if (date) set({ [key]: date });
  };

  // Order matters among the props. `control` follows the defaults, so a row can replace them, as
  // the address does with its own hint and 'done'. Value, change handler and validator come after
  // it, so `control` can't displace them. A row without its own validator must simply not be
  // blank.
  const input = (
    key: ReceivingFieldKey,
    label: string,
    { validator = required(label), ...control }: RowOptions = {},
  ) => (
    <CorvaneFormInputCell
      key={key}
      label={label}
      hint="请输入"
      required
      textInputAction="next"
      {...control}
      value={values[key] ?? ''}
      onChanged={(text) => set({ [key]: text })}
      validator={validator}
    />
  );
  // `allowForever` goes to the placeholder, the picker and the validator alike, so that what the
  // person is offered is also what the check is told to accept.
  const date = (key: ReceivingFieldKey, label: string, allowForever = false) => (
    <CorvanePickerFormField
      key={key}
      label={label}
      placeholder={allowForever ? '请选择日期或长期有效' : '请选择日期'}
      value={values[key] ?? ''}
      onChanged={(text) => set({ [key]: text })}
      onTap={() => void chooseDate(key, label, allowForever)}
      validator={(text) => receivingFieldErrors.date(text, allowForever)}
    />
  );

  // Before approval the business section and the email are left out altogether, so the form
  // doesn't ask for them. The account, the phone and the places are required at both stages.
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />} className={styles.page}>
      <CorvaneForm form={form} direction="vertical" isSaving={saving.isBusy} className={styles.form}>
        {isApproved && (
          <Section title="主体信息">
            {input('customerName', '营业执照名称')}
            {input('certificateNo', '统一社会信用代码', {
              formatters: [accepting(/[0-9A-Za-z]/g), inUpperCase],
              maxLength: 18,
              textCapitalization: 'characters',
              validator: (text) =>
                isValidUnifiedSocialCreditCode(text) ? undefined : '请输入有效的 18 位统一社会信用代码',
            })}
            {input('corporateName', '法人姓名')}
            {input('corporateCertId', '法人身份证号', {
              formatters: [accepting(/[0-9Xx]/g), inUpperCase],
              maxLength: 18,
              textCapitalization: 'characters',
              // The formatters let a small x through and turn it into a capital, so the check sees
              // the X with which an identity number may end.
              validator: (text) =>
                isValidChineseIdentityNumber(text) ? undefined : '请输入有效的 18 位法人身份证号码',
            })}
            {date('legalIdValidFrom', '法人证件生效日')}
            {date('legalIdValidTo', '法人证件截止日', true)}
            {input('registeredAddress', '营业执照注册地址')}
            {date('licenseValidFrom', '执照生效日')}
            {date('licenseValidTo', '执照截止日', true)}
          </Section>
        )}
        <Section title="结算账户">
          {input('cardNo', '银行卡号', {
            keyboardType: 'number',
            formatters: [bankCardNumberFormatter],
            validator: receivingFieldErrors.bankCard,
          })}
          <CorvanePickerFormField
            label="银行名称"
            placeholder="请选择银行"
            value={values.bankName ?? ''}
            onChanged={(bankName) => set({ bankName })}
            enabled={!isBusy}
            onTap={() => void chooseBank()}
            validator={(text) => (text.trim() ? undefined : '请选择银行')}
          />
          <RegionCityPickerField
            label="开户行所在地"
            required
            enabled={!isBusy}
            value={depositBankRegion}
            onChanged={(chosen) => setTouched((known) => ({ ...known, depositBankRegion: chosen }))}
            validator={(chosen) => (chosen ? undefined : '请选择开户行所在地')}
          />
          {input('depositBankName', '开户支行名称')}
        </Section>
        <Section title="经营与联系">
          {isApproved &&
            input('email', '邮箱', { keyboardType: 'email', validator: receivingFieldErrors.email })}
          {input('contactPhone', '联系电话', {
            hint: '经营者本人手机号',
            keyboardType: 'phone',
            formatters: [chineseMainlandPhoneFormatter],
            validator: (text) => (isValidChineseMainlandPhone(text) ? undefined : '请输入有效的 11 位手机号'),
          })}
          <RegionPickerField
            label="经营地区"
            required
            enabled={!isBusy}
            value={region}
            onChanged={(chosen) => setTouched((known) => ({ ...known, region: chosen }))}
            validator={(chosen) => (chosen ? undefined : '请选择经营地区')}
          />
          {input('address', '经营详细地址', {
            hint: '街道、门牌号、楼栋和房间号',
            maxLength: 200,
            textInputAction: 'done',
            validator: receivingFieldErrors.address,
          })}
        </Section>
        <CorvaneButton
          expand
          size="large"
          label={isApproved ? '保存收款资料' : '保存收款银行账号信息'}
          loading={isBusy}
          onPressed={() => void saving.run()}
        />
      </CorvaneForm>
    </CorvanePage>
  );
}

/**
 * What a row may set on its text control. `value` and `onChanged` are excluded because `input`
 * derives them from the field key.
 */
interface RowOptions extends Omit<TextControlProps, 'value' | 'onChanged'> {
  validator?: Validator<string>;
}

/**
 * Takes the label first and returns the validator. Spaces alone count as empty: for the label 法人姓名
 * they give 请输入法人姓名.
 */
const required = (label: string) => (text: string) => (text.trim() ? undefined : `请输入${label}`);

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <CorvaneText as="h2" variant="sectionTitle" className={styles.sectionTitle}>
      {title}
    </CorvaneText>
    <CorvaneSurfaceCard>
      <CorvaneDividedRows>{children}</CorvaneDividedRows>
    </CorvaneSurfaceCard>
  </section>
);
