import { routeStackProvider, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { appModeProvider } from '../application/app-mode-controller.ts';

/** Switches between the modes, from any screen. Failures are shown here. */
export function useModeSwitch() {
  const providers = useProviders();
  const modes = providers.notifier(appModeProvider);
  const route = useRoute();

  const toWorker = useAction(async () => {
    if (!(await modes.select('worker'))) return { notice: '请先完成全部入驻审核' };
    // Whoever has gone on to another page meanwhile may be writing there.
    if (route.isCurrent()) providers.notifier(routeStackProvider).popToFirst();
  });
  const toCustomer = useAction(
    () => modes.select('customer'),
    () => CorvaneToast.error('身份切换未保存，请重试'),
  );

  return {
    isSwitching: toWorker.isBusy || toCustomer.isBusy,
    enterWorkerMode: toWorker.run,
    enterCustomerMode: toCustomer.run,
  };
}
