import { type Navigator, useBackGuard, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneDialog } from '../dialogs/corvane-dialog.tsx';

/** Says what a permission is for before the system asks. Only its buttons close it. */
export async function showPermissionExplanation(navigator: Navigator, displayName: string, purpose: string) {
  const goesOn = await navigator.push<boolean>(
    <PermissionExplanation displayName={displayName} purpose={purpose} />,
    { kind: 'dialog', name: 'permissionExplanation', dismissible: false },
  );
  return goesOn ?? false;
}

function PermissionExplanation({ displayName, purpose }: { displayName: string; purpose: string }) {
  const route = useRoute<boolean>();
  useBackGuard(() => false);
  return (
    <CorvaneDialog
      title={`${displayName}权限`}
      actions={
        <>
          <CorvaneButton
            type="outlined"
            size="large"
            foregroundColor="onSurface"
            label="暂不允许"
            onPressed={() => route.close(false)}
            testId="permissionDecline"
          />
          <CorvaneButton
            size="large"
            label="继续授权"
            onPressed={() => route.close(true)}
            testId="permissionContinue"
          />
        </>
      }
    >
      {purpose}
    </CorvaneDialog>
  );
}
