import { useEffect } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { paperUploadsProvider } from '../application/paper-uploads.ts';

/**
 * Photos of papers that an earlier start or a lost network has left behind, by the codes of their types. While a page
 * uses this, they go up as soon as there is a network.
 */
export function useWaitingPapers() {
  const providers = useProviders();
  useEffect(() => {
    const send = async (): Promise<void> => {
      try {
        await providers.notifier(paperUploadsProvider).sendWaiting();
      } catch (error) {
        CorvaneToast.info(errorText(error, '上传失败'));
        await send();
      }
    };
    void send();
    return providers.read(networkRecoveryEventsProvider)(() => void send());
  }, [providers]);
  return useValue(paperUploadsProvider, ({ value }) => value);
}
