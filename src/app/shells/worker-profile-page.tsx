import { useModeSwitch } from '#features/app-mode/routes.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { ModeSwitchCard } from './mode-switch-card.tsx';
import { ProfilePage } from './profile-page.tsx';

export function WorkerProfilePage() {
  const { enterCustomerMode, isSwitching } = useModeSwitch();
  const profile = useValue(workerProfileProvider, ({ value }) => value?.profile);
  return (
    <ProfilePage
      title={profile?.displayName ?? '技师'}
      subtitle={profile?.workerNo ? `技师编号 ${profile.workerNo}` : '澜栖汇认证技师'}
    >
      <ModeSwitchCard
        title="用户模式"
        subtitle="浏览与预约服务"
        isSwitching={isSwitching}
        onPressed={() => void enterCustomerMode()}
      />
    </ProfilePage>
  );
}
