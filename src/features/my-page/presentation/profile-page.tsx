/*
 * Builds the customer's profile tab out of the account profile, with a header that leads to the
 * editor and cards that lead to other features. The page as a whole depends only on the account
 * profile: until it is there a skeleton is drawn, and if it fails a reduced page with a retry
 * takes its place. The cards for invitations and technicians decide for themselves whether to
 * appear, from feature switches and the technician's profile. Pulling down reloads the account,
 * the technician's profile and the order counts together.
 */
import type { AccountProfileModel } from '#api/account-profile-models.ts';
import headerPicture from '#assets/images/profile-header-background.svg';
import invitationPicture from '#assets/images/profile-invitation-background.svg';
import workbenchPicture from '#assets/images/profile-workbench-background.svg';
import { useModeSwitch } from '#features/app-mode/views.ts';
import {
  clientFeatureEnabledProvider,
  invitationEnabledProvider,
} from '#features/client-features/providers.ts';
import { openInvitation } from '#features/invitation/routes.ts';
import { openWorkerApplication } from '#features/onboarding/routes.ts';
import { maskedPhone, plainPhone } from '#features/profile/domain/masked-phone.ts';
import {
  accountProfileChanges,
  accountProfileProvider,
  workerProfileProvider,
} from '#features/profile/providers.ts';
import { openProfileEditor, openSettings } from '#features/profile/routes.ts';
import { ProfileAvatar } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneProfileStyle } from '#shared/ui/account/corvane-profile-style.ts';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { charactersOf } from '#shared/ui/forms/input-formatter.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { refreshCustomerOverview } from '../application/profile-overview.ts';
import { CorvaneProfileSceneCard } from './corvane-profile-scene-card.tsx';
import { CorvaneProfileSettingsButton } from './corvane-profile-settings-button.tsx';
import { CustomerOrderShortcuts, CustomerTools } from './customer-shortcuts.tsx';
import styles from './profile-page.module.css';
import { ProfileSkeleton } from './profile-skeleton.tsx';

/** The customer's tab 我的, from which everything that is theirs can be reached. */
export function ProfilePage() {
  const providers = useProviders();
  const route = useRoute();
  // Matched below into three views. The technician's profile isn't part of this, so its failure
  // affects only its own entry.
  const profile = useValue(accountProfileProvider);
  return (
    <CorvanePage backgroundColor={CorvaneProfileStyle.pageBackground} scrollsInside>
      {profile.match({
        // The refresh waits for all three reloads with allSettled, so one that fails neither cuts
        // the others short nor rejects the promise given to CorvaneRefresh.
        value: (profile) => (
          <CorvaneRefresh
            isBeneathClock
            onRefresh={() => refreshCustomerOverview(providers)}
            className={styles.content}
          >
            <ProfileHeader profile={profile} />
            <div className={styles.cards}>
              <InvitationEntry />
              <CustomerOrderShortcuts />
              <CustomerTools />
              <WorkerEntry />
            </div>
          </CorvaneRefresh>
        ),
        // Leaves out the header, which needs a profile, and also the invitation, the tools and the
        // technician's entry. The settings get a button of their own here because the tools card
        // that normally leads to them is missing.
        error: (error) => (
          <div className={styles.failure}>
            <CorvaneFetchErrorState
              error={error}
              title="资料加载失败"
              onRetry={() => providers.reset(accountProfileProvider)}
            />
            {/* Neither signing out nor the orders that the device knows need a profile or a network. */}
            <div className={styles.settings}>
              <CorvaneProfileSettingsButton onPressed={() => void openSettings(route, 'customer')} />
            </div>
            <div className={styles.cards}>
              <CustomerOrderShortcuts />
            </div>
          </div>
        ),
        loading: () => <ProfileSkeleton />,
      })}
    </CorvanePage>
  );
}

/** How much of a name fits beside the picture, in characters as people see them. */
const longestName = 5;

function ProfileHeader({ profile }: { profile: AccountProfileModel }) {
  const route = useRoute();
  // Undefined means that no change to the profile is under way.
  const isBusy = useValue(accountProfileChanges()) !== undefined;
  // Without a handler, neither the picture nor the name opens the editor, so a second edit can't
  // begin on a profile that is still being changed.
  const edit = isBusy ? undefined : () => void openProfileEditor(route, profile);
  // A name made only of spaces counts as missing. Otherwise the name is kept as it was stored,
  // with any spaces around it.
  const name = profile.displayName?.trim() ? profile.displayName : '澜栖汇用户';
  // Split with charactersOf and not by string index, so that shortening can't cut a character in
  // half. A name of five characters is shown whole; one of seven becomes the first five and an
  // ellipsis. The semantic label still has the full name.
  const characters = charactersOf(name);
  // Null, empty and blank numbers all end in the text for an unbound phone; anything else is
  // masked before it is drawn.
  const phone = profile.phone?.trim();
  // The hook's ref has to sit on the header element, and its result reaches the stylesheet through
  // data-compact. The limit of 19 / 14 is a text scale of about 1.36.
  const [header, isCompact] = useCompactLayout({ maxTextScale: 19 / 14 });
  return (
    <header
      ref={header}
      className={styles.header}
      data-compact={isCompact}
      data-testid="customerProfileHeaderSurface"
    >
      <div className={styles.decoration}>
        <img src={headerPicture} alt="" />
      </div>
      <CorvanePressable
        className={styles.avatar}
        onPressed={edit}
        semanticLabel="编辑个人资料"
        testId="customerProfileAvatar"
      >
        <ProfileAvatar avatarUrl={profile.avatarUrl} size={72} radius={16} isBusy={isBusy} />
      </CorvanePressable>
      <CorvanePressable
        className={styles.names}
        onPressed={edit}
        semanticLabel={`${name}，编辑昵称和个人资料`}
        testId="customerProfileNameEntry"
      >
        <span className={styles.name} data-testid="customerProfileDisplayName">
          {characters.length > longestName ? `${characters.slice(0, longestName).join('')}…` : name}
          <CorvaneDisclosureArrow size={20} color="#756d63" />
        </span>
        <CorvaneText maxLines={1} className={styles.phone}>
          {phone ? maskedPhone(phone, plainPhone) : '未绑定手机号'}
        </CorvaneText>
      </CorvanePressable>
    </header>
  );
}

function InvitationEntry() {
  const route = useRoute();
  // Comes after the other hook, since an early return between hooks would change their order from
  // one render to the next.
  if (!useValue(invitationEnabledProvider)) return null;
  return (
    <CorvaneProfileSceneCard
      featured
      title="邀请有礼"
      subtitle="分享邀请码 邀请好友"
      image={invitationPicture}
      onTap={() => void openInvitation(route)}
      testId="customerInvitationTool"
    />
  );
}

/** To the workbench for technicians; for others to the application, while the platform looks for new ones. */
function WorkerEntry() {
  const providers = useProviders();
  const route = useRoute();
  const { enterWorkerMode } = useModeSwitch();
  // Can be loading, failed or loaded independently of the page, which is why the cases below are
  // told apart by hand.
  const worker = useValue(workerProfileProvider);
  const isRecruiting = useValue(clientFeatureEnabledProvider('workerRecruitment'));

  // Has to come before the check for recruitment, so that technicians keep their way to the
  // workbench when no new ones are sought. The optional access lets a profile that hasn't loaded
  // fall through to the cases below.
  if (worker.value?.canEnterWorkbench) {
    return (
      <CorvaneProfileSceneCard
        title="技师工作台"
        subtitle="管理订单与服务"
        image={workbenchPicture}
        onTap={() => void enterWorkerMode()}
        testId="customerModeSwitchEntry"
      />
    );
  }
  // With recruitment off, a loading or failed technician's profile stays silent too, as there
  // would be nothing to offer afterwards.
  if (!isRecruiting) return null;
  // An error counts only when no value is held. If a reload fails after an earlier success, the
  // entry goes on with the value it has.
  if (!worker.hasValue && worker.hasError) {
    return (
      <CorvaneButton
        type="text"
        label="入驻状态加载失败，点击重试"
        onPressed={() => providers.reset(workerProfileProvider)}
        testId="customerWorkerEntryRetry"
      />
    );
  }
  // The application may be offered only once a profile has loaded and shown no access to the
  // workbench. Without this line, technicians would briefly be invited to apply while their
  // profile loads.
  if (!worker.hasValue) return <p className={styles.status}>入驻状态加载中…</p>;
  return (
    <CorvaneProfileSceneCard
      title="商家入驻"
      subtitle="仅限持营业执照的经营主体"
      image={workbenchPicture}
      onTap={() => void openWorkerApplication(route)}
      testId="customerWorkerApplicationTool"
    />
  );
}
