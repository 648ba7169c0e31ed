import alipay from '#assets/auth/alipay-fill.svg';
import wechat from '#assets/auth/wechat-fill.svg';
import wechatPay from '#assets/auth/wechat-pay-fill.svg';
import { TintedPicture } from '../icons/tinted-picture.tsx';

/** The ways to pay, each by its mark; WeChat has one of its own for payments. */
export type CorvanePaymentBrand = 'alipay' | 'wechat' | 'wechatPay';

const marks = {
  alipay: { asset: alipay, color: '#1677ff' },
  wechat: { asset: wechat, color: '#07c160' },
  wechatPay: { asset: wechatPay, color: '#07c160' },
} as const;

export const CorvanePaymentIcon = ({ brand, size = 28 }: { brand: CorvanePaymentBrand; size?: number }) => (
  <TintedPicture {...marks[brand]} size={size} />
);
