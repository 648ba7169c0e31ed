/*
 * Shows an order's contact name, phone and remark, each in a row that is left out when it has
 * nothing to show. `orderContactPhoneVisible` decides whether the phone appears, and the phone row
 * itself decides whether it can be called.
 */
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { callPhone } from '#shared/presentation/show-corvane-map-app-picker.ts';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { orderContactPhoneVisible } from '../domain/order-contact-visibility.ts';

/** Whom the technician meets, and what they should know. Nothing if there is nothing to say. */
export function CustomerOrderContactCard({ order }: { order: FulfillmentOrderModel }) {
  const { contactName, contactPhone } = order.address;
  const showsPhone = orderContactPhoneVisible(order);
  // These three checks mirror the three rows below; a further row needs its check here too, or it
  // disappears when it is the only one.
  if (!showsPhone && !contactName && !order.customerRemark) return null;
  return (
    <CorvaneOrderDetailGroup title="联系人信息">
      {contactName && <CorvaneOrderDetailRow label="联系人" value={contactName} />}
      {showsPhone && <CustomerOrderContactPhoneRow phone={contactPhone} />}
      {order.customerRemark && <CorvaneOrderDetailRow label="订单备注" value={order.customerRemark} />}
    </CorvaneOrderDetailGroup>
  );
}

function CustomerOrderContactPhoneRow({ phone }: { phone: string }) {
  const navigator = useNavigator();
  // Accepts an optional plus and 7 to 20 digits, ignoring blanks at the ends. A number with
  // asterisks or hyphens is still shown, but can't be tapped.
  const canCall = /^\+?[0-9]{7,20}$/.test(phone.trim());
  return (
    <CorvaneOrderDetailRow
      label="联系电话"
      value={phone}
      actionIcon="phone"
      semanticLabel="拨打联系人电话"
      onTap={canCall ? () => void callPhone(navigator, phone) : undefined}
    />
  );
}
