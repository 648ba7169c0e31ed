import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { workerProfileChanges, workerProfileProvider } from '#features/profile/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { receivingConfirmationState } from '../domain/receiving-confirmation-state.ts';
import { askAlipay, refreshWechatConfirmation } from './application-changes.ts';

const leastQueryGapMs = 10_000;

/**
 * People leave the app to scan a code and come back. So whenever they do, the page is brought up to date, and the wallet
 * that it shows is asked how far the confirmation is.
 */
export function useReceivingStatus(showsAlipay: boolean) {
  const providers = useProviders();
  const route = useRoute();
  const isTop = useIsTop();
  const [hasFailed, setFailed] = useState(false);
  const [isQuerying, setQuerying] = useState(false);
  const lastQueryAt = useRef(Number.NEGATIVE_INFINITY);

  const refresh = async () => {
    setFailed(!(await providers.notifier(workerProfileProvider).refreshQuietly()));
  };
  const askWallet = async () => {
    const onboarding = providers.read(workerProfileProvider).value?.onboarding;
    if (!onboarding || providers.read(workerProfileChanges())) return;
    const { alipay, shouldRefreshWechat } = receivingConfirmationState(onboarding);
    const isWaiting = showsAlipay ? alipay.shouldRefresh : shouldRefreshWechat;
    if (!isWaiting || performance.now() - lastQueryAt.current < leastQueryGapMs) return;
    lastQueryAt.current = performance.now();
    setQuerying(true);
    const asking = showsAlipay
      ? askAlipay(providers, alipay)
      : refreshWechatConfirmation(providers, undefined);
    // What came of it shows; a failure leaves things as they are.
    await asking.catch(() => undefined);
    setQuerying(false);
  };

  const open = useEffectEvent(refresh);
  const resume = useEffectEvent(() => {
    if (!route.isCurrent()) return;
    void refresh();
    void askWallet();
  });
  // What was corrected or recorded on another page may have changed everything here.
  useEffect(() => {
    if (isTop && lifecycle.state === 'resumed') void open();
  }, [isTop]);
  useEffect(
    () =>
      lifecycle.listen((state) => {
        if (state === 'resumed') resume();
      }),
    [],
  );
  return { hasFailed, isQuerying, refresh };
}
