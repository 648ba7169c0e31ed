/*
 * Shows the technician's picture, name and phone with a notice for each thing that is undecided or
 * refused, and lets the avatar be changed on the spot. The profile comes in as a prop and
 * noticesOf derives the notices from it on each render, so nothing about reviews is stored here.
 * An empty name or phone falls back to a fixed text. AvatarButton stands apart from the area that
 * opens the public profile and follows the running profile changes by itself.
 */
import technicianPicture from '#assets/workbench/hero_technician.svg';
import { maskedPhone } from '#features/profile/domain/masked-phone.ts';
import type { WorkerApplicationStage, WorkerProfile } from '#features/profile/domain/worker-profile.ts';
import { uploadWorkerAvatar, workerProfileChanges } from '#features/profile/providers.ts';
import { openSettings, openWorkerPublicProfile } from '#features/profile/routes.ts';
import { ProfileAvatar, pickAvatar } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import { CorvaneProfileSettingsButton } from './corvane-profile-settings-button.tsx';
import styles from './worker-my-page.module.css';

/**
 * The Record type demands a label for each stage, so a stage added to WorkerApplicationStage won't
 * compile until it has one here.
 */
const stageLabels: Readonly<Record<WorkerApplicationStage, string>> = {
  notApplied: '入驻资料待完善',
  draft: '入驻资料待完善',
  pending: '平台审核中',
  needsChanges: '需要补充资料',
  approved: '已通过审核',
  rejected: '申请未通过',
};

/** Who the technician is, and what of that still waits for a review. */
export function WorkerProfileHeader({ profile }: { profile: WorkerProfile }) {
  const route = useRoute();
  // The ref has to stay on the header for the hook to have its element. The flag reaches the
  // stylesheet as data-compact and also lets the name take four lines instead of two.
  const [content, isCompact] = useCompactLayout({ minWidth: 318, maxTextScale: 19 / 14 });
  const isApproved = profile.stage === 'approved';
  return (
    <header ref={content} className={styles.header} data-compact={isCompact}>
      <img className={styles.technician} src={technicianPicture} alt="" />
      <div className={styles.settings}>
        <CorvaneProfileSettingsButton onPressed={() => void openSettings(route, 'worker')} />
      </div>
      <div className={styles.person}>
        <AvatarButton avatarUrl={profile.avatarUrl} />
        <div className={styles.names}>
          <CorvaneText as="h1" maxLines={isCompact ? 4 : 2} className={styles.name}>
            {profile.displayName || '申请人'}
          </CorvaneText>
          <CorvaneDisclosureArrow size={20} color="#756d63" />
          <span className={styles.phone}>
            {profile.phone ? maskedPhone(profile.phone, /^\d{11}$/) : '手机号已绑定'}
          </span>
          {isApproved && (
            <span className={styles.certified}>
              <CorvaneIcon icon="certified" size={14} />
              已认证
            </span>
          )}
          <CorvanePressable
            covers
            semanticLabel="编辑个人资料"
            onPressed={() => void openWorkerPublicProfile(route)}
          />
        </div>
      </div>
      {Object.entries(noticesOf(profile)).map(
        ([about, notice]) =>
          notice && (
            <p key={about} className={styles.notice}>
              {notice}
            </p>
          ),
      )}
    </header>
  );
}

function AvatarButton({ avatarUrl }: Pick<WorkerProfile, 'avatarUrl'>) {
  const providers = useProviders();
  const route = useRoute();
  // Tells of any change in this lane, not just of an avatar: the onboarding commands name
  // workerProfileChanges as theirs, too.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  const change = useAction(async () => {
    const path = await pickAvatar(
      route,
      providers,
      '用于拍摄技师头像，并在你确认后上传展示。拒绝后可从相册选择照片。',
    );
    // Without a picture the action ends quietly, with neither an upload nor a message.
    if (!path) return;
    // Awaited so that the success text is returned only after the upload; if it throws, that line
    // isn't reached and the failure goes to the handler given to useAction.
    await uploadWorkerAvatar(providers, path);
    return { success: '新头像已提交审核' };
  }, failureToast());
  // While a change runs there is no handler, so a second tap can't start another upload.
  return (
    <CorvanePressable
      className={styles.avatar}
      semanticLabel="更换头像"
      onPressed={isBusy ? undefined : () => void change.run()}
    >
      <ProfileAvatar avatarUrl={avatarUrl} size={68} radius={14} isBusy={isBusy} />
    </CorvanePressable>
  );
}

/** By what each is about: two refusals may say the same. */
function noticesOf(profile: WorkerProfile) {
  // Each value is a text or something falsy, which the header skips. A pending stage with an
  // avatar refused without a reason gives 平台审核中 and 新头像未通过审核, and nothing for the details.
  const { stage, avatarReviewStatus, publicProfileReviewStatus } = profile;
  const { avatarRejectionReason, publicProfileRejectionReason } = profile;
  // The order of the keys is the order on the screen, and the keys serve React as identities.
  return {
    stage: stage !== 'approved' && stageLabels[stage],
    avatar:
      (avatarReviewStatus === 'PENDING' && '新头像审核中') ||
      (avatarReviewStatus === 'REJECTED' && (avatarRejectionReason ?? '新头像未通过审核')),
    details:
      (publicProfileReviewStatus === 'PENDING' && '公开资料审核中') ||
      (publicProfileReviewStatus === 'REJECTED' && (publicProfileRejectionReason ?? '公开资料未通过审核')),
  };
}
