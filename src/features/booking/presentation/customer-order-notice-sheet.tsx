/*
 * Shows the rules to read before ordering, in a sheet pushed onto the navigator. The service rules
 * are fixed text, while the cancellation rules are worked out from the policy that the caller
 * passes, so the policy must be at hand before the sheet opens. Nothing is agreed to or saved
 * here: the close button closes the route without a result, and the caller learns only that the
 * sheet is gone.
 */
import type { CustomerUnreachablePolicyModel } from '#api/booking-settings-models.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneSheetCloseButton } from '#shared/ui/buttons/corvane-sheet-close-button.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { cancellationRules, type NoticeItem } from '../domain/cancellation-rules.ts';
import styles from './customer-order-notice-sheet.module.css';

/**
 * Each pair is a heading and its text, shown in this order. It is the same shape that
 * cancellationRules returns, which lets NoticeSection draw both lists.
 */
const serviceRules: readonly NoticeItem[] = [
  [
    '舒缓保健，非医疗服务',
    '澜栖汇平台技师提供的推拿按摩属于舒缓保健服务，不能取代医疗诊疗。如需治疗，请前往医疗机构就诊。',
  ],
  [
    '仅提供正规服务',
    '澜栖汇平台技师仅提供专业、正规的推拿按摩服务。如您提出不当要求或有不当行为，技师有权拒绝服务，并保留诉诸法律的权利。',
  ],
  [
    '通过平台下单和支付',
    '澜栖汇平台严格禁止私下交易。为保障您的权益和安全，所有服务均须通过平台下单和支付；如您与技师私下交易，平台不承担由此产生的纠纷责任。',
  ],
];

/** Shows what to know before an order; resolves when the sheet has closed. */
export const showCustomerOrderNoticeSheet = (navigator: Navigator, policy: CustomerUnreachablePolicyModel) =>
  navigator.push(<CustomerOrderNoticeSheet policy={policy} />, {
    kind: 'sheet',
    name: 'orderNotice',
    barrierColor: 'rgb(0 0 0 / 48%)',
  });

function CustomerOrderNoticeSheet({ policy }: { policy: CustomerUnreachablePolicyModel }) {
  const route = useRoute();
  return (
    <div className={styles.sheet} data-testid="customerOrderNoticeSheet">
      <span className={styles.handle} />
      <header className={styles.header}>
        <div>
          <h2 id={route.titleId} className={styles.title}>
            下单须知
          </h2>
          <CorvaneText as="p" color="onSurfaceVariant">
            预约前，请了解服务与取消规则
          </CorvaneText>
        </div>
        <CorvaneSheetCloseButton onPressed={() => route.close()} testId="customerOrderNoticeCloseButton" />
      </header>
      <CorvaneDivider />
      <div className={styles.list} data-testid="customerOrderNoticeList">
        <div className={styles.warning}>
          <CorvaneText as="h3" className={styles.sectionTitle} color="error">
            禁止未成年人下单
          </CorvaneText>
          <p>澜栖汇平台不向未成年人提供任何形式的商品和服务，并有权取消订单。</p>
        </div>
        <NoticeSection title="服务须知" items={serviceRules} />
        <CorvaneDivider height={49} />
        <NoticeSection title="订单取消规则" items={cancellationRules(policy)} />
        <p className={styles.end}>请在确认服务内容、预约时间、服务地址和出行方式后再提交订单。</p>
      </div>
    </div>
  );
}

/**
 * The heading of an item is also its React key, so headings must differ within one section; the
 * same heading may appear in another.
 */
const NoticeSection = ({ title, items }: { title: string; items: readonly NoticeItem[] }) => (
  <section>
    <h3 className={styles.sectionTitle}>{title}</h3>
    {items.map(([itemTitle, text]) => (
      <div key={itemTitle} className={styles.item}>
        <h4>{itemTitle}</h4>
        <CorvaneText as="p">{text}</CorvaneText>
      </div>
    ))}
  </section>
);
