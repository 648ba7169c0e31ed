import { type CorvanePriceSize, CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneSelectableText, CorvaneText, type CorvaneTextRole } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const roles: CorvaneTextRole[] = [
  'pageTitle',
  'sectionTitle',
  'itemTitle',
  'body',
  'secondary',
  'caption',
  'label',
  'inherit',
];

const prices: CorvanePriceSize[] = [
  'inline',
  'body',
  'compact',
  'standard',
  'prominent',
  'summary',
  'display',
  'checkout',
];

export const textSection: KitSection = {
  id: 'text',
  title: '文字与金额',
  Pieces: () => (
    <>
      {roles.map((role) => (
        <Sample key={role} name={role}>
          <CorvaneText variant={role}>肩颈舒缓 60 分钟，满99元减 ¥12.50</CorvaneText>
        </Sample>
      ))}
      <Sample name="maxLines">
        <CorvaneText variant="body" maxLines={1}>
          一行放不下的文字会在行尾以省略号结束，不会换到下一行继续显示。
        </CorvaneText>
        <CorvaneText variant="body" maxLines={2}>
          两行放不下的文字会在第二行的行尾以省略号结束，后面的内容不会继续显示，也不会盖住下面的内容，更不会把按钮挤出屏幕。
        </CorvaneText>
      </Sample>
      <Sample name="CorvaneSelectableText">
        <CorvaneSelectableText variant="body">订单号 2027010100042，合计 ¥1,299.00</CorvaneSelectableText>
      </Sample>
      <Sample name="CorvanePriceText">
        {prices.map((size) => (
          <CorvanePriceText key={size} size={size} amountCents={129850} />
        ))}
      </Sample>
      <Sample name="trimmed, negative, with a plus sign">
        <CorvanePriceText amountCents={120000} trimTrailingZeros />
        <CorvanePriceText amountCents={-150} trimTrailingZeros color="onSurface" />
        <CorvanePriceText amountCents={500} showPlusSign color="success" />
      </Sample>
    </>
  ),
};
