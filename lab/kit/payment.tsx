import { useState } from 'react';
import { CorvanePaymentChannelOption } from '#features/booking/presentation/corvane-payment-channel-option.tsx';
import { CorvanePaymentSheetAmount } from '#features/booking/presentation/corvane-payment-sheet-amount.tsx';
import { CorvanePaymentSheetHeader } from '#features/booking/presentation/corvane-payment-sheet-header.tsx';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePaymentIcon } from '#shared/ui/payment/corvane-payment-icon.tsx';
import { CorvaneRefundDesign } from '#shared/ui/payment/corvane-refund-design.ts';
import { CorvaneRefundDestinationButton } from '#shared/ui/payment/corvane-refund-destination-button.tsx';
import { CorvaneRefundHeader } from '#shared/ui/payment/corvane-refund-header.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const tap = () => {};

function PaymentSheet() {
  const [brand, setBrand] = useState<'wechat' | 'alipay'>('wechat');
  return (
    <div style={{ padding: 16, borderRadius: '20px 20px 0 0', background: 'var(--color-surface)' }}>
      <CorvanePaymentSheetHeader />
      <CorvanePaymentSheetAmount amountCents={12345} />
      <div style={{ display: 'grid', gap: 12 }} role="radiogroup" aria-label="支付方式">
        <CorvanePaymentChannelOption
          label="微信支付"
          brand="wechat"
          selected={brand === 'wechat'}
          onTap={() => setBrand('wechat')}
        />
        <CorvanePaymentChannelOption
          label="支付宝支付"
          brand="alipay"
          selected={brand === 'alipay'}
          onTap={() => setBrand('alipay')}
        />
      </div>
    </div>
  );
}

function PaymentPieces() {
  const route = useRoute();
  return (
    <>
      <Sample name="CorvanePaymentIcon">
        <CorvanePaymentIcon brand="wechat" />
        <CorvanePaymentIcon brand="alipay" />
        <CorvanePaymentIcon brand="wechatPay" size={32} />
      </Sample>
      <Sample name="the payment sheet" bare>
        <PaymentSheet />
        <CorvaneButton
          label="打开支付方式"
          onPressed={() => void route.push(<PaymentSheet />, { kind: 'sheet' })}
        />
      </Sample>
      <Sample name="CorvaneRefundHeader in the tones success, danger and any other" bare>
        <div style={{ display: 'grid', gap: 12, padding: 12, background: CorvaneRefundDesign.background }}>
          <CorvaneRefundHeader
            tone="success"
            icon="refund"
            title="退款成功"
            subtitle="款项已原路退回您的支付账户"
          />
          <CorvaneRefundHeader
            tone="danger"
            icon="failure"
            title="退款失败"
            subtitle="请联系客服处理，我们会在一个工作日内给您答复并重新发起退款"
          />
          <CorvaneRefundHeader tone="warning" icon="hourglass" title="退款处理中" />
        </div>
      </Sample>
      <Sample name="CorvaneRefundDestinationButton">
        <CorvaneRefundDestinationButton onPressed={tap} />
      </Sample>
    </>
  );
}

export const paymentSection: KitSection = { id: 'payment', title: '支付与退款', Pieces: PaymentPieces };
