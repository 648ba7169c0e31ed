import picture from '#assets/images/profile-workbench-background.svg';
import { useModeSwitch } from '#features/app-mode/routes.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneProfileSceneCard } from '#shared/ui/account/corvane-profile-scene-card.tsx';
import { ProfilePage } from './profile-page.tsx';

export function WorkerProfilePage() {
  const { enterCustomerMode, isSwitching } = useModeSwitch();
  const profile = useValue(workerProfileProvider, ({ value }) => value?.profile);
  return (
    <ProfilePage
      avatarUrl={profile?.avatarUrl}
      title={profile?.displayName ?? '技师'}
      subtitle={profile?.workerNo ? `技师编号 ${profile.workerNo}` : '澜栖汇认证技师'}
    >
      <CorvaneProfileSceneCard
        title="用户模式"
        subtitle={isSwitching ? '正在切换…' : '浏览与预约服务'}
        image={picture}
        onTap={() => void enterCustomerMode()}
        testId="workerModeSwitchEntry"
      />
    </ProfilePage>
  );
}
