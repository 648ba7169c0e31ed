/*
 * Edits the name, birthday and gender, and sends in a new avatar. Edits are laid over the saved
 * profile and sent together by the button at the bottom, whereas an avatar is uploaded as soon as
 * it was picked. Both kinds of change look at the same busy state. A name or picture under review
 * can't be changed again from here, and a notice tells how its review stands.
 */
import type { AccountProfileChangeModel, AccountProfileModel } from '#api/account-profile-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { isSaved, useLoadedAnew, useTouched } from '#shared/application/touched.ts';
import { dateText, fullDayText } from '#shared/format/dates.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvanePickerField } from '#shared/ui/pickers/corvane-picker-field.tsx';
import { showCorvaneDatePicker } from '#shared/ui/pickers/show-corvane-date-picker.tsx';
import { showCorvaneOptionPicker } from '#shared/ui/pickers/show-corvane-option-picker.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  accountProfileChanges,
  accountProfileProvider,
  saveAccountProfile,
  uploadAvatar,
} from '../application/account-profile.ts';
import { asSent, editableFieldsOf, isPending, localDay } from '../domain/account-profile-fields.ts';
import styles from './edit-profile-page.module.css';
import { pickAvatar } from './pick-avatar.ts';
import { ProfileAvatar } from './profile-avatar.tsx';

/**
 * The values are what is stored and the labels what is shown. The picker takes this list as its
 * options, and the field looks its label up in it.
 */
const genders = [
  { value: 'FEMALE', label: '女' },
  { value: 'MALE', label: '男' },
] as const;

/** What a person says about themselves. A new name or picture shows once it was reviewed. */
export function EditProfilePage({ profile: opened }: { profile: AccountProfileModel }) {
  // The profile passed in only bridges the time until the provider has a value; from then on the
  // provider's is used.
  const providers = useProviders();
  const route = useRoute();
  useLoadedAnew(accountProfileProvider);
  const profile = useValue(accountProfileProvider, ({ value }) => value) ?? opened;
  // Whichever profile change is running disables saving and the avatar. The spinner on the button
  // follows the page's own save instead.
  const isBusy = useValue(accountProfileChanges()) !== undefined;
  const saved = editableFieldsOf(profile);
  // Keeps the person's edits apart from the saved fields: content is what the inputs show, touched
  // is what gets sent.
  const { content, touched, touch } = useTouched(saved);
  const { displayName, gender } = content;
  // The birthday is kept as text, and the picker and the label need a Date. Plain parsing of
  // "1995-01-01" gives midnight UTC, which is still 31 December west of Greenwich, so a helper for
  // local days does it.
  const birthday = content.birthday ? localDay(content.birthday) : undefined;
  const changes = asSent(touched);

  const chooseBirthday = async () => {
    // Months count from 0, so new Date(1995, 0, 1) is 1 January 1995, where the picker opens if
    // there is no birthday yet. The last date is now, which keeps future days out of the range.
    const day = await showCorvaneDatePicker(route, {
      title: '越了解 越贴心',
      firstDate: new Date(1900, 0, 1),
      lastDate: new Date(),
      initialDate: birthday ?? new Date(1995, 0, 1),
    });
    // Without a chosen day nothing is touched, so the earlier birthday stays. The day goes back
    // into the edits as text.
    if (day) touch({ birthday: dateText(day) });
  };
  const chooseGender = async () => {
    const value = await showCorvaneOptionPicker(route, {
      title: '选择性别',
      options: genders,
      value: gender,
    });
    // Leaving the picker without a choice changes nothing; there is no way here to clear the
    // gender.
    if (value) touch({ gender: value });
  };
  // Sends only the edits, not the whole profile. If it fails, the page stays open with them and a
  // toast says why.
  const save = useAction(async () => {
    const { displayNameChange } = await saveAccountProfile(providers, changes);
    // Taken from the answer to this save, because the profile on the page may not know of the new
    // review yet.
    const waits = isPending(displayNameChange);
    // The wording depends on the review: a name that waits isn't in effect yet. No toast appears
    // if the page couldn't be closed.
    if (route.close()) CorvaneToast.success(waits ? '资料已保存，新昵称审核通过后生效' : '资料已保存');
  }, failureToast());
  const changeAvatar = useAction(async () => {
    // Stops before the picker opens, so nobody chooses a picture that couldn't be sent in while
    // another one waits.
    if (isPending(profile.avatarChange)) return { notice: '新头像正在审核中，请等待审核结果' };
    const path = await pickAvatar(
      route,
      providers,
      '用于拍摄你的头像照片，并在你确认后上传为个人头像。拒绝后可从相册选择照片。',
    );
    // No picture was chosen, so there is nothing to upload and nothing to report.
    if (!path) return;
    // Awaited so that the success text is returned only once the upload is through. The page stays
    // open, as other edits may still be unsaved.
    await uploadAvatar(providers, path);
    return { success: '新头像已提交审核，通过后生效' };
  });

  // Compares what would be sent with what is saved, so the button stays off when there is nothing
  // to save, and also while another change runs.
  const canSave = !isSaved(saved, changes) && !isBusy;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="个人资料" />}
      className={styles.page}
      bottomBar={
        <CorvaneBottomButton
          label="完成"
          loading={save.isBusy}
          onPressed={canSave ? () => void save.run() : undefined}
          testId="saveProfileButton"
        />
      }
    >
      <CorvanePressable
        className={styles.avatar}
        semanticLabel="更换头像"
        onPressed={isBusy ? undefined : () => void changeAvatar.run()}
      >
        <ProfileAvatar avatarUrl={profile.avatarUrl} size={96} isBusy={isBusy} />
        <span className={styles.camera}>
          <CorvaneIcon icon="camera" size={18} />
        </span>
      </CorvanePressable>
      <div className={styles.notices}>
        <p>头像和昵称审核通过后生效，审核期间继续展示原资料。</p>
        <ReviewNotice label="头像" change={profile.avatarChange} />
        <ReviewNotice
          label="昵称"
          change={profile.displayNameChange}
          proposal={`：${profile.displayNameChange?.proposedDisplayName ?? '恢复默认昵称'}`}
        />
      </div>
      <CorvaneForm className={styles.fields} isSaving={save.isBusy}>
        <CorvaneSurfaceCard>
          <CorvaneDividedRows>
            <CorvaneFormInputCell
              label="昵称"
              hint="请输入昵称"
              value={displayName ?? ''}
              onChanged={(text) => touch({ displayName: text })}
              maxLength={64}
              readOnly={isPending(profile.displayNameChange)}
              textInputAction="done"
              testId="profileDisplayNameField"
            />
            <CorvanePickerField
              label="生日"
              placeholder="添加生日"
              value={birthday && fullDayText(birthday)}
              onTap={() => void chooseBirthday()}
            />
            <CorvanePickerField
              label="性别"
              placeholder="请选择"
              value={genders.find(({ value }) => value === gender)?.label}
              onTap={() => void chooseGender()}
            />
          </CorvaneDividedRows>
        </CorvaneSurfaceCard>
      </CorvaneForm>
    </CorvanePage>
  );
}

interface ReviewNoticeProps {
  label: string;
  /**
   * Null or undefined when there is no change to report on, which shows nothing.
   */
  change: AccountProfileChangeModel | null | undefined;
  /** What waits for the review. */
  proposal?: string;
}

/**
 * Turns the state of a review into one line of text. The proposal is used for a pending change
 * only, so the caller may pass one regardless of the status.
 */
function ReviewNotice({ label, change, proposal = '' }: ReviewNoticeProps) {
  switch (change?.status) {
    case 'PENDING':
      // The proposal brings its own colon. Label 昵称 with "：小雨" gives "昵称审核中：小雨"; the avatar passes
      // none and ends after 审核中.
      return <p className={styles.review}>{`${label}审核中${proposal}`}</p>;
    case 'REJECTED':
      // Gives the reviewer's reason if there is one, or else a general request to change it and
      // submit again.
      return (
        <p className={styles.rejection}>
          {`${label}未通过审核：${change.rejectionReason ?? '请修改后重新提交'}`}
        </p>
      );
    case 'APPROVED':
      return <p className={styles.review}>{`${label}审核已通过`}</p>;
    // Catches a missing change as well as a status that isn't listed above.
    default:
      return null;
  }
}
