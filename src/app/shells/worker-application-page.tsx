import { useModeSwitch } from '#features/app-mode/routes.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';

/** A placeholder for the technician's application, with the way back to being a customer. */
export function WorkerApplicationPage() {
  const { enterCustomerMode } = useModeSwitch();
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title="商家入驻"
          actions={
            <CorvaneIconButton
              icon="swap"
              size="large"
              semanticLabel="切换用户模式"
              onPressed={() => void enterCustomerMode()}
              testId="workerOnboardingSwitchModeButton"
            />
          }
        />
      }
    >
      <CorvaneEmpty
        fullPage
        type="files"
        title="入驻审核通过后即可接单"
        actionLabel="切换用户模式"
        onAction={() => void enterCustomerMode()}
      />
    </CorvanePage>
  );
}
