/*
 * Asks how to pay, both for an order that exists and for a booking that isn't an order yet. The
 * two ways in differ in the provider they build for the selection; from there the same sheet shows
 * progress, an error or the methods. The choice comes back as the result of the route: confirming
 * returns the marked method, friend pay closes at once with its own value. No payment starts here,
 * that is left to the caller.
 */
import { useState } from 'react';
import { ApiException } from '#api/client/errors.ts';
import type { CustomerPaymentOptions, PaymentChoice } from '#api/customer-orders-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import {
  type AsyncProvider,
  type AsyncValue,
  asyncProvider,
  type Provider,
  useProviders,
  useValue,
} from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { paymentSelection } from '../application/checkout.ts';
import {
  bookingPaymentSelection,
  CustomerPaymentLaunchException,
  type PaymentSelection,
} from '../domain/payment.ts';
import { CorvanePaymentChannelOption } from './corvane-payment-channel-option.tsx';
import { CorvanePaymentSheetAmount } from './corvane-payment-sheet-amount.tsx';
import { CorvanePaymentSheetHeader } from './corvane-payment-sheet-header.tsx';
import styles from './payment-method-sheet.module.css';

/** Asks how an order that exists is to be paid; returns nothing when the customer closes the sheet. */
export const showCustomerPaymentMethodSheet = (
  navigator: Navigator,
  orderId: string,
  workerNo: string,
  { allowFriendPay = true } = {},
) =>
  showSheet(navigator, {
    selection: asyncProvider('orderPayment', (ref) => paymentSelection(ref, orderId, workerNo), {
      retry: false,
    }),
    allowFriendPay,
  });

/** The same before there is an order. */
export const showBookingPaymentMethodSheet = (
  navigator: Navigator,
  amountCents: number,
  lastChoice: PaymentChoice | undefined,
  options: Provider<AsyncValue<CustomerPaymentOptions>>,
) =>
  showSheet(navigator, {
    selection: asyncProvider(
      'bookingPayment',
      async (ref) => bookingPaymentSelection(await ref.need(options), amountCents, lastChoice),
      { retry: false },
    ),
    amountCents,
    allowFriendPay: true,
  });

/**
 * Each opening gets a provider made just for it, so the selection is loaded anew every time. The
 * provider has to be made out here: one made while rendering would be a different one at each
 * render.
 */
const showSheet = (navigator: Navigator, sheet: PaymentMethodSheetProps) =>
  navigator.push<PaymentChoice>(<PaymentMethodSheet {...sheet} />, {
    kind: 'sheet',
    name: 'paymentMethod',
    label: '选择支付方式',
  });

interface PaymentMethodSheetProps {
  selection: AsyncProvider<PaymentSelection>;
  /** Shown while the rest loads. */
  amountCents?: number;
  /**
   * Not enough by itself: the loaded options must offer friend pay as well.
   */
  allowFriendPay: boolean;
}

function PaymentMethodSheet({ selection, amountCents, allowFriendPay }: PaymentMethodSheetProps) {
  const providers = useProviders();
  // The branches below rank these: loading comes before an error, and an error before a value. So
  // the methods never stand beside a spinner or a message, even if an earlier value is still
  // there.
  const { loading, hasError, error, value } = useValue(selection);
  // The loaded amount replaces the one passed in. An order's sheet passes none, so its amount
  // appears only with the value. An amount of 0 is shown too, since only a missing one falls
  // through.
  const shownCents = value?.amountCents ?? amountCents;
  return (
    <div className={styles.sheet}>
      <CorvanePaymentSheetHeader />
      {shownCents !== undefined && <CorvanePaymentSheetAmount amountCents={shownCents} />}
      {loading && (
        <div className={styles.notice}>
          <CorvaneCircularProgress />
        </div>
      )}
      {!loading && hasError && (
        <div className={styles.notice}>
          <CorvaneText as="p">
            {errorText(error, '支付方式加载失败，请检查网络后重试', [
              ApiException,
              CustomerPaymentLaunchException,
            ])}
          </CorvaneText>
          <CorvaneButton type="outlined" label="重新加载" onPressed={() => providers.invalidate(selection)} />
        </div>
      )}
      {!loading && !hasError && value && <Methods selection={value} allowFriendPay={allowFriendPay} />}
    </div>
  );
}

/**
 * Friend pay stands apart from the two channels, so it can be offered even where neither of them
 * is available.
 */
function Methods({ selection, allowFriendPay }: { selection: PaymentSelection; allowFriendPay: boolean }) {
  const route = useRoute<PaymentChoice>();
  const { options } = selection;
  // Starts from the suggested method and then follows the taps. A reload takes this component off
  // the screen while it runs, so afterwards the choice starts from the new selection. Without a
  // scene no option is marked and the confirm button has no handler.
  const [scene, setScene] = useState(selection.scene);
  // Both options compare with the one scene, so marking one unmarks the other. A tap only marks;
  // the sheet closes on confirming.
  const option = (choice: NonNullable<typeof scene>) => ({
    selected: scene === choice,
    onTap: () => setScene(choice),
    testId: `continuePayment:${choice}`,
  });
  return (
    <>
      {options.wechat || options.alipay ? (
        <div className={styles.methods} role="radiogroup" aria-label="支付方式">
          {options.wechat && (
            <CorvanePaymentChannelOption
              {...option('APP_WECHAT_MINI_PROGRAM')}
              label="微信支付"
              brand="wechatPay"
            />
          )}
          {options.alipay && (
            <CorvanePaymentChannelOption {...option('ALIPAY_NATIVE')} label="支付宝支付" brand="alipay" />
          )}
        </div>
      ) : (
        <CorvaneText as="p" className={styles.notice}>
          该技师暂无可用支付方式，请联系平台客服
        </CorvaneText>
      )}
      <CorvaneButton
        size="large"
        expand
        label="确认支付"
        onPressed={scene && (() => route.close(scene))}
        className={styles.confirm}
        testId="confirmContinuePayment"
      />
      {allowFriendPay && options.friendPay && (
        <CorvaneButton type="text" label="找人代付" onPressed={() => route.close('WECHAT_FRIEND_PAY')} />
      )}
    </>
  );
}
