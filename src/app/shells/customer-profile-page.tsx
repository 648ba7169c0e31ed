import picture from '#assets/images/profile-workbench-background.svg';
import { useModeSwitch } from '#features/app-mode/routes.ts';
import { CorvaneProfileSceneCard } from '#shared/ui/account/corvane-profile-scene-card.tsx';
import { ProfilePage } from './profile-page.tsx';

export function CustomerProfilePage() {
  const { enterWorkerMode, isSwitching } = useModeSwitch();
  return (
    <ProfilePage title="欢迎回来" subtitle="让放松离你更近">
      <CorvaneProfileSceneCard
        title="技师工作台"
        subtitle={isSwitching ? '正在切换…' : '管理订单与服务'}
        image={picture}
        onTap={() => void enterWorkerMode()}
        testId="customerModeSwitchEntry"
      />
    </ProfilePage>
  );
}
