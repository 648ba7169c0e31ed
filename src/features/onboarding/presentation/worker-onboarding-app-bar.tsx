import { useModeSwitch } from '#features/app-mode/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';

/** Of every stage on the way to the first order. Where nothing lies beneath it, it leads back to being a customer. */
export function WorkerOnboardingAppBar({ title }: { title: string }) {
  const isRoot = useRoute().isFirst();
  const { enterCustomerMode } = useModeSwitch();
  return (
    <CorvaneAppBar
      title={title}
      actions={
        isRoot && (
          <CorvaneIconButton
            icon="swap"
            size="large"
            color="onSurfaceVariant"
            semanticLabel="切换用户模式"
            onPressed={() => void enterCustomerMode()}
            testId="workerOnboardingSwitchModeButton"
          />
        )
      }
    />
  );
}
