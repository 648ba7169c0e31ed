import { useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import type { AppMode } from '#shared/application/app-mode.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { appModeProvider } from '../application/app-mode-controller.ts';

/** The ways from one mode to the other, for any screen. They tell themselves what stands in the way. */
export function useModeSwitch() {
  const container = useContainer();
  const navigator = useNavigator();
  const isStillHere = useStillHere();
  const [isSwitching, setSwitching] = useState(false);

  const select = async (mode: AppMode) => {
    setSwitching(true);
    try {
      return await container.notifier(appModeProvider).select(mode);
    } finally {
      setSwitching(false);
    }
  };

  return {
    isSwitching,

    async enterWorkerMode() {
      try {
        const entered = await select('worker');
        if (!isStillHere()) return;
        if (entered) navigator.popToFirst();
        else CorvaneToast.info('请先完成全部入驻审核');
      } catch (error) {
        if (isStillHere()) CorvaneToast.error(errorText(error));
      }
    },

    async enterCustomerMode() {
      try {
        await select('customer');
      } catch {
        if (isStillHere()) CorvaneToast.error('身份切换未保存，请重试');
      }
    },
  };
}
