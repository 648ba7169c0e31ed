/*
 * Draws the page from which a customer sends a friend a WeChat link to pay an order, or pays the
 * order themselves. One controller holds the invite, the loading flag, the error and a count of
 * failures, and the page is drawn from that state. It loads on mount, before a link is shared and
 * after an attempt to pay; a change of this order or the refresh button asks for a quieter refresh
 * in the background. Whether the invitation can still be paid is judged by server time, so the
 * buttons can go away without another read.
 */
import { useEffect } from 'react';
import { ApiException } from '#api/client/errors.ts';
import { ServerClock } from '#api/client/server-clock.ts';
import type { CustomerFriendPayInvite } from '#api/customer-orders-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { WechatOpenSdkException, wechatOpenSdkProvider } from '#core/wechat/wechat-open-sdk.ts';
import {
  customerOrderRealtimeProvider,
  customerOrderRepositoryProvider,
} from '#features/orders/providers.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useListen, useProviders, useValue } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { serverTimeProvider } from '#shared/application/server-time.ts';
import { twoDigits } from '#shared/format/dates.ts';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { countdownTime } from '#shared/ui/timers/timer-text.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { payOrder } from '../application/checkout.ts';
import {
  CustomerFriendPayController,
  isFriendPayPending,
} from '../application/customer-friend-pay-controller.ts';
import { CustomerPaymentLaunchException } from '../domain/payment.ts';
import styles from './customer-friend-pay-page.module.css';
import { launchCustomerPayment } from './launch-customer-payment.ts';
import { showCustomerPaymentMethodSheet } from './payment-method-sheet.tsx';

/**
 * Shared by the full-page error and the toasts, so a failure reads alike in both. The launch
 * exception is in the list because payMyself reports here too: a launch rejects with it, for
 * instance, when the customer has gone on to another page.
 */
const failureText = (error: unknown) =>
  errorText(error, '暂时无法连接，请重试', [
    ApiException,
    WechatOpenSdkException,
    CustomerPaymentLaunchException,
  ]);

const showFailure = (error: unknown) => CorvaneToast.show(failureText(error));

interface CustomerFriendPayPageProps {
  orderId: string;
  /** The order's technician. */
  workerNo: string;
}

/** Asks a friend to pay an order, and follows whether they do. */
export function CustomerFriendPayPage({ orderId, workerNo }: CustomerFriendPayPageProps) {
  const providers = useProviders();
  const route = useRoute();
  // The last argument is a function, not a value, so that each call asks anew whether this page is
  // the current one and the app is resumed.
  const friendPay = useOwn(
    () =>
      new CustomerFriendPayController(
        providers.read(customerOrderRepositoryProvider),
        orderId,
        () => route.isCurrent() && lifecycle.state === 'resumed',
      ),
  );
  // An error without a running load gives the full-page message; a load after an error, or no
  // invite yet, gives the progress. An invite without an error stays on screen even while it loads
  // again. The invitation counts as stale from the fourth failure, as 3 > 3 is still false.
  const { invite, isLoading, error, failures } = useStateOf(friendPay);

  // Loads at once and again on each return to the foreground, since a friend may pay while the app
  // is in the background. What listen returns serves as the effect's cleanup.
  useEffect(() => {
    void friendPay.load();
    return lifecycle.listen((state) => {
      if (state !== 'resumed') return;
      // Read from the controller at the time of the event, because this callback outlives the
      // render that made it. With an invite on screen and no error, a background refresh keeps the
      // page as it is; otherwise there is nothing to keep and a full load runs.
      const { invite: known, error: shown } = friendPay.state;
      if (known && !shown) friendPay.refreshInBackground();
      else void friendPay.load();
    });
  }, [friendPay]);
  useListen(serverTimeProvider, (now) => friendPay.tick(now));
  useListen(customerOrderRealtimeProvider, ({ change, reconnected }) => {
    // After a reconnect the refresh runs whatever the order, since changes may have been missed in
    // between. Otherwise a change to another order is ignored.
    if (reconnected || change?.orderId === orderId) friendPay.refreshInBackground();
  });

  // Loads first, so that the link and the check both come from a fresh invite. If the order was
  // paid or the invitation ran out meanwhile, nothing is shared, and the page shows the new state
  // from that same load.
  const share = useAction(async () => {
    const fresh = await friendPay.load();
    // WeChat doesn't open above another page to which they have gone on.
    if (!fresh || !route.isCurrent() || !isFriendPayPending(fresh, ServerClock.instance.now())) return;
    await providers.read(wechatOpenSdkProvider).shareFriendPayLink(fresh.shareUrl ?? '');
  }, showFailure);

  const payMyself = useAction(async () => {
    try {
      const scene = await showCustomerPaymentMethodSheet(route, orderId, workerNo, {
        allowFriendPay: false,
      });
      // Closing the sheet gives nothing. Its result type still includes friend pay although that
      // button is off here, so this check also keeps the value from reaching payOrder. Both ways
      // out still pass through the load below.
      if (!scene || scene === 'WECHAT_FRIEND_PAY') return;
      // Binds the first two arguments and leaves a function of the checkout alone. The route goes
      // along because the launch refuses to open a payment once this page is no longer the current
      // one.
      const launch = launchCustomerPayment.bind(undefined, providers, route);
      const { state } = await payOrder(providers, orderId, scene, launch);
      // A payment that isn't settled yet gets a word of its own; other results show in the card
      // after the load below. The toast is left out once this page has closed.
      if (state === 'processing' && route.isOpen()) CorvaneToast.show('支付结果确认中');
    } finally {
      // Runs after success, failure and a closed sheet alike, because an order may have been paid
      // even where launching or confirming threw. The action stays busy until this load ends, and
      // only then does the first error reach showFailure. Should the load itself reject, its error
      // takes the place of the first.
      await friendPay.load();
    }
  }, showFailure);
  // Either action turns off both buttons, so that no link goes out in the middle of the customer's
  // own payment.
  const isBusy = share.isBusy || payMyself.isBusy;

  return (
    <CorvanePage appBar={<CorvaneAppBar title="代付详情" />} className={styles.content}>
      {error !== undefined && !isLoading && (
        <CorvaneEmpty
          fullPage
          title={failureText(error)}
          actionLabel="重新加载"
          onAction={() => void friendPay.load()}
        />
      )}
      {(error !== undefined ? isLoading : !invite) && <CorvaneProgress />}
      {error === undefined && invite && (
        <Invitation
          invite={invite}
          onRefresh={friendPay.canRefresh ? () => friendPay.refreshInBackground() : undefined}
          isStale={failures > 3}
          onShare={isBusy ? undefined : share.run}
          onPay={isBusy ? undefined : payMyself.run}
        />
      )}
    </CorvanePage>
  );
}

interface InvitationProps {
  invite: CustomerFriendPayInvite;
  /**
   * Undefined while the controller allows no refresh; the button is then left out altogether.
   */
  onRefresh: (() => void) | undefined;
  /** Quiet reads have given up. */
  isStale: boolean;
  /**
   * Undefined while either action runs. Unlike the refresh button, this one and the next stay in
   * place then, just without a handler.
   */
  onShare: (() => void) | undefined;
  onPay: (() => void) | undefined;
}

/**
 * Keeps the requester and the amount in view in each state, and adds the countdown, the notice and
 * both ways to pay only while the invitation is pending. The refresh button waits until the
 * invitation is no longer pending or the quiet reads have failed too often.
 */
function Invitation({ invite, onRefresh, isStale, onShare, onPay }: InvitationProps) {
  // Follows server time as well as the invite, so the card can turn from payable to its state text
  // between two reads.
  const isPending = useValue(serverTimeProvider, (now) => isFriendPayPending(invite, now));
  return (
    <>
      <header className={styles.requester}>
        <CorvaneAvatar
          imageUrl={invite.requesterAvatarUrl}
          radius={22}
          fallback={<CorvaneIcon icon="person" />}
        />
        <div>
          <CorvaneText as="h2" className={styles.title}>
            {invite.requesterName ?? '澜栖汇用户'}
          </CorvaneText>
          {isPending && (
            <CorvaneText as="p" color="onSurfaceVariant">
              嗨～这单想请你帮忙付一下，谢谢啦！
            </CorvaneText>
          )}
        </div>
      </header>
      <CorvaneSurfaceCard className={styles.card}>
        <CorvaneText as="h3" className={styles.title}>
          {isPending ? '需付款' : stateText(invite)}
        </CorvaneText>
        <CorvanePriceText amountCents={invite.amountCents} size="checkout" color="onSurface" />
        {onRefresh && (!isPending || isStale) && (
          <CorvaneButton type="text" label="刷新支付结果" onPressed={onRefresh} />
        )}
        {isPending && (
          <>
            <PaymentCountdown expiresAt={invite.expiresAt} />
            <div className={styles.notice}>
              <CorvaneText as="h3" className={styles.noticeTitle}>
                付款须知
              </CorvaneText>
              <p>1. 请在倒计时结束前付款，超时后订单将自动取消。</p>
              <p>2. 如发生退款，款项将原路退回实际付款人。</p>
            </div>
            <CorvaneButton size="large" expand label="发给微信好友" onPressed={onShare} />
            <CorvaneButton
              type="text"
              label="自己付款"
              leading={<CorvaneDisclosureArrow size={16} color="onSurfaceVariant" />}
              iconAlignment="end"
              foregroundColor="onSurfaceVariant"
              onPressed={onPay}
            />
          </>
        )}
      </CorvaneSurfaceCard>
    </>
  );
}

/** For an invitation by which nobody can pay now. */
const stateText = ({ status }: CustomerFriendPayInvite) =>
  ({
    PENDING: '支付结果确认中',
    CONFIRMING: '支付结果确认中',
    PAID: '订单已支付',
    CANCELLED: '订单已取消',
  })[status] ?? '代付已过期';

function PaymentCountdown({ expiresAt }: { expiresAt: Date }) {
  // Rounds up, so that a begun second still counts: 59,200 ms between the two times give 60 and
  // read 00:01:00. Zeros don't appear before the difference is used up.
  const seconds = useValue(serverTimeProvider, (now) =>
    Math.ceil((expiresAt.getTime() - countdownTime(now, expiresAt).getTime()) / 1000),
  );
  // For 3725 seconds this gives 1, then 62 % 60 = 2, then 5, read as 01:02:05. Hours aren't
  // wrapped at a day: 90,000 seconds show 25 hours.
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(twoDigits);
  return (
    <div className={styles.countdown} role="timer" aria-label={`支付剩余时间 ${parts.join(':')}`}>
      <span>支付剩余时间</span>
      <span className={styles.digits} aria-hidden>
        {parts.map((part, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: hours, minutes and seconds stay in their places
          <b key={place}>{part}</b>
        ))}
      </span>
    </div>
  );
}
