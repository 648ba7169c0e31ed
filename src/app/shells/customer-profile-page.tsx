import { useModeSwitch } from '#features/app-mode/routes.ts';
import { ModeSwitchCard } from './mode-switch-card.tsx';
import { ProfilePage } from './profile-page.tsx';

export function CustomerProfilePage() {
  const { enterWorkerMode, isSwitching } = useModeSwitch();
  return (
    <ProfilePage title="欢迎回来" subtitle="让放松离你更近">
      <ModeSwitchCard
        title="技师工作台"
        subtitle="管理订单与服务"
        isSwitching={isSwitching}
        onPressed={() => void enterWorkerMode()}
      />
    </ProfilePage>
  );
}
