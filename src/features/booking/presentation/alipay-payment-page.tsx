/*
 * Hosts a payment page in a web view and shows progress or an error around it. The web view
 * reports its events to an `AlipayPayment`, whose state decides what is drawn, and the same sites
 * go to that object and to the navigation rule of the view. Both the payment and the button in the
 * bar can close the route.
 */
import { alipaySitesProvider, alipayWebNavigation } from '#core/payments/alipay-navigation-policy.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { AlipayPayment } from '../application/alipay-payment.ts';
import styles from './alipay-payment-page.module.css';
import { HostWebView } from './host-web-view.tsx';

/** Shows a payment page of Alipay. However it closes, the backend has to be asked what came of it. */
export function AlipayPaymentPage({ url }: { url: string }) {
  const route = useRoute();
  const sites = useValue(alipaySitesProvider);
  // `retry` and `receive` are handed on below as bare functions, so they have to work without
  // being called on this object.
  const payment = useOwn(() => new AlipayPayment(sites, () => route.close()));
  const { isLoading, errorText, attempt } = useStateOf(payment);
  // An error takes the web view's place. While loading, the view stays mounted but not visible,
  // because its events are what `payment` receives. `attempt` is its key, so a new number makes
  // React discard the view and mount a fresh one.
  return (
    <CorvanePage
      appBar={
        <CorvaneAppBar
          title="支付宝支付"
          actions={
            <CorvaneButton
              type="text"
              label="查看结果"
              onPressed={() => route.close()}
              testId="alipayPaymentResult"
            />
          }
        />
      }
      className={styles.content}
      backgroundColor="surface"
    >
      {errorText ? (
        <div className={styles.middle}>
          <CorvaneText as="p">{errorText}</CorvaneText>
          <CorvaneButton label="重试" onPressed={payment.retry} />
        </div>
      ) : (
        <HostWebView
          key={attempt}
          url={url}
          allowed={alipayWebNavigation(sites)}
          visible={!isLoading}
          onEvent={payment.receive}
        />
      )}
      {isLoading && (
        <div className={styles.middle}>
          <CorvaneCircularProgress strokeWidth={3} />
        </div>
      )}
    </CorvanePage>
  );
}
